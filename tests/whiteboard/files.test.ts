import type { Page } from 'playwright-core';
import { expect, test } from 'vitest';
import { findBarriers } from '../accessibility.fixture.ts';
import { drop, lockedPdf, makePdf, paperOf, pngOf } from './files.fixture.ts';
import { colorAt, PageStage, type Spot, toolbar } from './page.fixture.ts';

const stage = new PageStage();

const middle: Spot = [750, 350];
const utf8 = (text: string) => new TextEncoder().encode(text);
const picker = (page: Page) => page.locator('.PagePicker');
const slides = (page: Page) => page.locator('.SlideSteps').innerText();
const button = (page: Page, name: string | RegExp) => page.getByRole('button', { name, exact: true });

test('pages chosen by number from a document of 300 pages each get their own slide', async () => {
  const page = await stage.open();
  await drop(page, [{ name: 'Book.pdf', bytes: await makePdf(300) }]);
  const last = picker(page).getByRole('button', { name: 'Page 300', exact: true });
  await picker(page).getByRole('button', { name: 'Page 1', exact: true }).locator('img').waitFor();
  await last.scrollIntoViewIfNeeded();
  await last.locator('img').waitFor();
  expect(await findBarriers(page, '.PagePicker')).toEqual([]);

  const range = picker(page).getByRole('textbox');
  const advice = picker(page).getByText('Write numbers like');
  for (const wrong of ['3, 7-x', '301']) {
    await range.fill(wrong);
    await advice.waitFor();
    await range.fill('1');
    await advice.waitFor({ state: 'detached' });
  }
  await range.fill('3-4, 300');
  await last.click();
  expect(await range.inputValue()).toBe('3-4');
  await last.click();
  await button(page, 'Add 3 pages').click();
  await expect.poll(() => slides(page)).toMatch(/1\s*\/\s*3/);
  await expect.poll(() => colorAt(page, middle)).toBe(paperOf(3));
  await button(page, 'Next slide').click();
  await expect.poll(() => colorAt(page, middle)).toBe(paperOf(4));

  await page.keyboard.press('Control+z');
  await expect.poll(() => slides(page)).toMatch(/1\s*\/\s*1/);
});

test('in Arabic, document pages can be chosen by keyboard from right to left', async () => {
  const page = await stage.open({ locale: 'ar' });
  await drop(page, [{ name: 'كتاب.pdf', bytes: await makePdf(5) }]);
  await picker(page).getByRole('button').first().focus();
  const tiles = picker(page).locator('.PageTile');
  while (!(await tiles.first().evaluate((tile) => tile === document.activeElement))) await page.keyboard.press('Tab');
  await page.keyboard.press('ArrowLeft');
  await page.keyboard.press('Space');
  expect(await tiles.nth(1).getAttribute('aria-pressed')).toBe('false');
  expect(await picker(page).getByRole('textbox').inputValue()).toBe('1, 3-5');
  await page.keyboard.press('Escape');
  await picker(page).waitFor({ state: 'detached' });
  expect(await slides(page)).toMatch(/1\s*\/\s*1/);
});

test('a photo of 40 megapixels is shown whole, and sharp when zoomed in', async () => {
  const page = await stage.open();
  const photo = await page.evaluate(async () => {
    const canvas = new OffscreenCanvas(8000, 5000);
    const context = canvas.getContext('2d')!;
    context.fillStyle = '#ffffff';
    context.fillRect(0, 0, 8000, 5000);
    context.fillStyle = '#000000';
    for (let x = 0; x < 8000; x += 16) context.fillRect(x, 0, 8, 5000);
    const file = await canvas.convertToBlob({ type: 'image/jpeg', quality: 1 });
    const bytes = new Uint8Array(await file.arrayBuffer());
    return Array.from({ length: Math.ceil(bytes.length / 30_000) }, (_, at) =>
      btoa(String.fromCharCode(...bytes.subarray(30_000 * at, 30_000 * (at + 1)))),
    );
  });
  await drop(page, [{ name: 'Fence.jpg', bytes: Buffer.concat(photo.map((part) => Buffer.from(part, 'base64'))) }]);
  // When the picture is zoomed out, its lines and gaps blend into one grey.
  const brightness = async (x: number) => Number.parseInt((await colorAt(page, [x, 300])).slice(1, 3), 16);
  const row = () => Promise.all(Array.from({ length: 24 }, (_, at) => brightness(500 + at)));
  const average = async () => (await row()).reduce((sum, each) => sum + each, 0) / 24;
  await expect.poll(average).toBeLessThan(170);
  expect(await average()).toBeGreaterThan(90);
  // Nothing lies over what can be done with it.
  await button(page, 'Duplicate').click({ trial: true });

  while ((await button(page, 'Zoom in').getAttribute('aria-disabled')) !== 'true')
    await button(page, 'Zoom in').click();
  await expect.poll(async () => Math.min(...(await row()))).toBeLessThan(30);
  expect(Math.max(...(await row()))).toBeGreaterThan(225);
});

test('an imported SVG drawing can’t run scripts or load other files', async () => {
  const page = await stage.open();
  const asked: string[] = [];
  page.context().on('request', (request) => asked.push(request.url()));
  const bytes = utf8(`<svg xmlns="http://www.w3.org/2000/svg" width="90000" height="60000" onload="top.wasHere = true">
    <script>top.wasHere = true</script>
    <rect width="100%" height="100%" fill="#22aa55"/>
    <image href="http://elsewhere.localhost:9/spy.png" width="9" height="9"/>
    <foreignObject width="9" height="9"><img xmlns="http://www.w3.org/1999/xhtml" src="x" onerror="top.wasHere = true"/></foreignObject>
  </svg>`);
  await drop(page, [{ name: 'Drawing.svg', bytes }]);
  // Reading the canvas would fail if the browser mistrusted it.
  await expect.poll(() => colorAt(page, middle)).toBe('#22aa55');
  await page.locator('.SlideNumber').click();
  await page.locator('.SlideThumbnail img').waitFor();
  expect(await page.evaluate(() => 'wasHere' in window)).toBe(false);
  expect(asked.filter((address) => address.includes('elsewhere'))).toEqual([]);
});

test('a file that can’t be imported shows the reason, and doesn’t change the board', async () => {
  const page = await stage.open();
  const problems: readonly (readonly [name: string, bytes: Uint8Array, sentence: string])[] = [
    ['half.pdf', (await makePdf(3)).slice(0, 700), 'damaged'],
    ['locked.pdf', lockedPdf, 'password'],
    ['half.png', pngOf(300, 200), 'damaged'],
    ['giant.png', pngOf(20_000, 20_000), 'too large'],
    ['program.exe', Uint8Array.of(77, 90, 0, 3, 0), 'doesn’t know'],
    ['old.plexio', utf8('lesson'), 'another program'],
    ['old.kdx', utf8('<?xml version="1.0"?><lesson/>'), 'another program'],
  ];
  await drop(
    page,
    problems.map(([name, bytes]) => ({ name, bytes })),
  );
  for (const [name, , sentence] of problems) {
    await page.locator('.IncomingStatus li', { hasText: name }).filter({ hasText: sentence }).waitFor();
  }
  expect(await button(page, 'Undo').getAttribute('aria-disabled')).toBe('true');
  // An open menu lies over the messages.
  await button(page, 'Add').click();
  await button(page, 'Picture or document').click({ trial: true });
  await page.keyboard.press('Escape');
  await page.locator('.IncomingStatus').getByRole('button').click();
  await page.locator('.IncomingStatus li').first().waitFor({ state: 'detached' });
});

test('a placeholder can be filled with a document, whose links then work', async () => {
  const page = await stage.open();
  await toolbar(page).getByRole('button', { name: 'Add', exact: true }).click();
  await button(page, 'Place for a file').click();
  const choosing = page.waitForEvent('filechooser');
  await button(page, 'Edit').click();
  const chooser = await choosing;
  await chooser.setFiles({ name: 'Sheet.pdf', mimeType: 'application/pdf', buffer: Buffer.from(await makePdf(1)) });
  await expect.poll(() => colorAt(page, [750, 420])).toBe(paperOf(1));
  await page.context().route('https://lesson.example/**', (route) => route.fulfill({ body: 'A lesson' }));
  const opened = page.context().waitForEvent('page');
  // The upper quarter of the page, beside the handle in the middle of its edge.
  await page.mouse.click(690, 300);
  await (await opened).getByText('A lesson').waitFor();
  await (await opened).close();
  await page.bringToFront();

  await page.keyboard.press('Control+z');
  await expect.poll(() => colorAt(page, [750, 420])).not.toBe(paperOf(1));
  let isChoosing = false;
  page.on('filechooser', () => {
    isChoosing = true;
  });
  // On a busy machine two clicks may come too far apart to be a double one.
  await expect
    .poll(async () => {
      await page.mouse.dblclick(650, 420);
      return isChoosing;
    })
    .toBe(true);
});
