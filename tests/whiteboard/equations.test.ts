import type { Page } from 'playwright-core';
import { expect } from 'vitest';
import type { BoardRecord, EquationRecord } from '#platform/engine';
import { writeProjectFile } from '#platform/engine/file';
import { openBrowser } from '../suite.fixture.ts';
import { type Board, test as base } from './board.fixture.ts';
import { colorAt, draw, openPage, shareBoard, startBuiltCloud } from './page.fixture.ts';

/** Somebody who writes an equation in the middle of the board. */
class Writer {
  readonly board: Board;

  constructor(board: Board) {
    this.board = board;
  }

  async begin(): Promise<void> {
    await this.board.page.evaluate(() => window.whiteboard.import.insertEquation({ shouldActivate: true }));
    // Its size is known once equations can be set.
    await expect.poll(() => this.record().then((record) => record?.width)).toBeCloseTo(57.1, 1);
  }

  type(text: string): Promise<void> {
    return this.board.page.keyboard.type(text);
  }

  press(...keys: readonly string[]): Promise<void> {
    return keys.reduce((last, key) => last.then(() => this.board.page.keyboard.press(key)), Promise.resolve());
  }

  record(): Promise<EquationRecord | undefined> {
    return this.board.page.evaluate(() => {
      const { editor } = window.whiteboard;
      const id = (editor.activeObject ?? editor.selectedObjects?.[0])?.uniqueId;
      return (id && editor.getObjectMetadataFor(id)) as EquationRecord | undefined;
    });
  }

  async tex(): Promise<string | undefined> {
    return (await this.record())?.tex;
  }

  isWriting(): Promise<boolean> {
    return this.board.page.evaluate(() => window.whiteboard.equationEditor.isEquationEditing);
  }
}

const test = base.extend<{ writer: Writer }>({ writer: ({ board }, provide) => provide(new Writer(board)) });

test('an equation can be edited by keyboard, and each undo reverts one change', async ({ writer }) => {
  await writer.begin();
  await writer.type('(a+b)/2 +\\sqrt x');
  expect(await writer.tex()).toBe('\\frac{a+b}{2}+\\sqrt{x}');
  await writer.press('ArrowRight', 'NumpadMultiply', 'Digit3', 'NumpadDivide', `Control+x`, 'ArrowLeft', 'Backspace');
  expect(await writer.tex()).toBe('\\frac{a+b}{2}+\\sqrt{x}\\times\\div');

  await writer.press(`Control+z`, `Control+z`, `Control+z`);
  expect(await writer.tex()).toBe('\\frac{a+b}{2}+\\sqrt{x}');
  await writer.press(`Control+Shift+z`);
  expect(await writer.tex()).toBe('\\frac{a+b}{2}+\\sqrt{x}\\times3');
  await writer.type('y');
  expect(await writer.tex()).toBe('\\frac{a+b}{2}+\\sqrt{x}\\times3y');

  await writer.press('Escape');
  expect(await writer.isWriting()).toBe(false);
  await writer.press('Enter', 'Enter');
  expect(await writer.tex()).toBe('\\begin{aligned}&\\frac{a+b}{2}+\\sqrt{x}\\times3y\\\\&\\end{aligned}');
});

test('a line of an equation can be copied to the next line', async ({ writer, board }) => {
  await board.page.context().grantPermissions(['clipboard-read', 'clipboard-write']);
  await writer.begin();
  await writer.type('a/2 =b');
  await writer.press('Control+a', 'Control+c', 'End', 'Enter', 'Control+v');
  expect(await writer.tex()).toBe('\\begin{aligned}\\frac{a}{2}&=b\\\\\\frac{a}{2}&=b\\end{aligned}');
  await writer.press('Shift+ArrowLeft', 'Control+x', 'Home', 'Control+v', 'Delete');
  expect(await writer.tex()).toBe('\\begin{aligned}\\frac{a}{2}&=b\\\\b\\frac{a}{2}&=\\end{aligned}');
  expect(await writer.isWriting()).toBe(true);
});

test('the mouse starts and ends editing an equation, places the caret and selects', async ({ writer, board }) => {
  await writer.begin();
  await writer.type('ab/cd =1');
  const before = (await writer.record())!;
  const [left, top] = [before.transform![4], before.transform![5]];
  // Into what the fraction is divided by, right of its last letter.
  await board.page.mouse.click(left + 68, top + 96);
  await writer.type('x');
  expect(await writer.tex()).toBe('\\frac{ab}{cdx}=1');
  // Writing moves neither the beginning nor the foot of a line.
  expect((await writer.record())!.transform).toEqual(before.transform);

  await board.page.mouse.move(left + before.width - 20, top + before.height / 2);
  await board.page.mouse.down();
  await board.page.mouse.move(left + 5, top + before.height / 2, { steps: 5 });
  await board.page.mouse.up();
  await board.page.evaluate(() => window.whiteboard.equationEditor.insertStructure(4));
  expect(await writer.tex()).toMatch(/^\\sqrt\{\\frac\{ab\}\{cdx\}=/);

  await board.page.mouse.click(100, 700);
  expect(await writer.isWriting()).toBe(false);
  await board.page.mouse.dblclick(left + 30, top + 30);
  expect(await writer.isWriting()).toBe(true);
  await board.choose('Pen');
  expect(await writer.isWriting()).toBe(false);
});

test('an empty equation is deleted when editing ends', async ({ writer, board }) => {
  const count = () =>
    board.page.evaluate(() => {
      const { editor } = window.whiteboard;
      editor.selectAll();
      return editor.selectedObjects?.length;
    });
  await writer.begin();
  await writer.type('1/');
  await writer.press('Backspace', 'Backspace');
  await writer.press('Escape');
  expect(await count()).toBe(0);
  await writer.press(`Control+z`);
  expect(await count()).toBe(1);
});

test('an equation received from another user can’t load addresses or run scripts', async ({ board }) => {
  const asked: string[] = [];
  board.page.on('request', (request) => asked.push(request.url()));
  board.page.on('dialog', (dialog) => asked.push(dialog.message()));
  const tex =
    '\\require{html}\\href{javascript:alert(1)}{x}\\includegraphics{https://example.org/a.png}\\def\\a{\\a\\a}\\a';
  await board.page.evaluate((tex) => {
    const { context, slides, editor } = window.whiteboard;
    const record = { kind: 'equation', id: 'q', slide: slides.currentId, order: 1, tex, color: '#000000' };
    const changes = [{ type: 'put', record: { ...record, width: 900, height: 80 } }];
    context!.engine!.receive({ time: 2, author: 'somebody', changes });
    editor.select(['q']);
  }, tex);
  const size = () => board.page.evaluate(async () => (await window.whiteboard.editor.selectionScreenshot()).size);
  await expect.poll(size).toBeGreaterThan(8_000);
  expect(asked.filter((address) => !address.startsWith('http://127.0.0.1'))).toEqual([]);
});

/** How many dark pixels the canvas has. */
function ink(page: Page): Promise<number> {
  return page.evaluate(() => {
    const canvas = document.querySelector<HTMLCanvasElement>('#whiteboard-canvas')!;
    const { data } = canvas.getContext('2d')!.getImageData(0, 0, canvas.width, canvas.height);
    let count = 0;
    for (let at = 0; at < data.length; at += 4) {
      if (data[at + 3]! > 128 && data[at + 1]! < 128) count++;
    }
    return count;
  });
}

test('an equation typed by touch is visible to others, and can be edited after a reload', async () => {
  const [cloud, browser] = await Promise.all([startBuiltCloud(), openBrowser()]);
  const [page, other] = [await openPage(browser, cloud), await openPage(browser, cloud)];
  const press = (name: string) => page.getByRole('button', { name, exact: true }).tap();
  const keys = page.getByRole('region', { name: 'Equation keyboard' });
  await shareBoard(page, other);
  await page.keyboard.press('Escape');

  await press('Add');
  await press('Equation');
  for (const name of ['Fraction', 'x', 'Move right', '2', 'Move right', '+']) await press(name);
  const first = await ink(page);
  await expect.poll(() => ink(other)).toBeGreaterThan(500);
  const seen = await ink(other);
  for (const name of ['Sums, matrices and more', 'Sum', 'Greek letters', 'Capital letters', 'Ω']) await press(name);
  await expect.poll(() => ink(page)).toBeGreaterThan(first * 1.3);
  await expect.poll(() => ink(other)).toBeGreaterThan(seen * 1.3);
  await press('Done');
  await expect.poll(() => keys.isVisible()).toBe(false);
  await press('Text color');
  await page.getByRole('radio', { name: 'Red' }).tap();
  await page.keyboard.press('Escape');
  await page.touchscreen.tap(300, 300);
  await expect.poll(() => page.getByRole('button', { name: 'Text color' }).isVisible()).toBe(false);
  const whole = await ink(page);

  await expect.poll(() => page.getByText('Saved').isVisible()).toBe(true);
  await page.reload();
  // Its edges may fall on other pixels.
  await expect.poll(() => ink(page)).toBeGreaterThan(whole * 0.9);
  await page.getByRole('button', { name: 'Select', exact: true }).click();
  await page.mouse.dblclick(761, 380);
  await expect.poll(() => keys.isVisible()).toBe(true);
  await page.keyboard.type('=1');
  await expect.poll(() => ink(page)).toBeGreaterThan(whole * 1.1);
  await browser.close();
  await cloud.stop();
});

test('the board makes room for the equation keyboard, and moves back afterwards', async () => {
  const [cloud, browser] = await Promise.all([startBuiltCloud(), openBrowser()]);
  const page = await openPage(browser, cloud, { viewport: { width: 1280, height: 720 } });
  const press = (name: string) => page.getByRole('button', { name, exact: true }).click();
  await draw(page, [300, 300], [500, 300]);
  await expect.poll(() => colorAt(page, [400, 300])).toBe('#000000');
  await press('Add');
  await press('Equation');
  await page.keyboard.type('x=1');
  await page.keyboard.press('Enter');
  await page.keyboard.type('y=2');
  await expect.poll(() => colorAt(page, [400, 300])).toBe('#ffffff');
  await press('Done');
  await expect.poll(() => colorAt(page, [400, 300])).toBe('#000000');
  await browser.close();
  await cloud.stop();
});

test('a double click on a placeholder for an equation starts an equation', async () => {
  const [cloud, browser] = await Promise.all([startBuiltCloud(), openBrowser()]);
  const size = { width: 1920, height: 1080 };
  const frame = { accepts: 1024, width: 300, height: 200, transform: [1, 0, 0, 1, 500, 200] as const };
  const file = await writeProjectFile({
    records: [
      { kind: 'project', id: 'project', name: 'Lesson', size, initialSize: size } as BoardRecord,
      { kind: 'slide', id: 's', order: 0 } as BoardRecord,
      { kind: 'placeholder', id: 'p', slide: 's', order: 1, ...frame } as BoardRecord,
    ],
  });
  const data = [...new Uint8Array(await file.arrayBuffer())];
  const prepare = (page: Page) =>
    page.addInitScript((data) => {
      const ask = (name: string) => async () =>
        name === 'readWhiteboardFile' ? { success: true, data: Uint8Array.from(data) } : { success: true };
      Object.assign(window, { deskhost: new Proxy({}, { get: (_, name) => ask(String(name)) }) });
    }, data);
  const page = await openPage(browser, cloud, { prepare, locale: 'de' });
  await page.getByRole('button', { name: 'Auswählen', exact: true }).click();
  const keys = page.getByRole('region', { name: 'Formeltastatur' });
  await expect
    .poll(async () => {
      await page.mouse.dblclick(650, 300);
      return keys.isVisible();
    })
    .toBe(true);
  await page.keyboard.type('E=mc^2');
  // The engine speaks the language of the page too.
  expect(await page.getByRole('application', { name: 'Formel' }).count()).toBe(1);
  await page.keyboard.press('Escape');
  await page.getByRole('button', { name: 'Textfarbe' }).waitFor();
  await browser.close();
  await cloud.stop();
});
