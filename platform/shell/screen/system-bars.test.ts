import { afterEach, expect, test } from 'vitest';
import type { Platform } from '#platform/shell';
import { type OnScreen, openOnScreen } from '../browser/browser.fixture.ts';
import { eventually } from '../browser/polling.fixture.ts';

const picture = 'data:image/svg+xml,<svg xmlns="http://www.w3.org/2000/svg"/>';

let desktop: OnScreen;
afterEach(() => desktop?.end());

async function open(platform: Platform, languages?: readonly string[]) {
  const files = { 'index.html': '<!doctype html><title>Page</title><body><p id="text">text</p>' };
  desktop = await openOnScreen(files, { platform, languages, icon: picture });
  const bounds = { x: 100, y: 80, width: 420, height: 300 };
  const window = desktop.shell.windows.create({ bounds, page: { rights: { kind: 'menu', origins: ['file:'] } } });
  await window.page.loadFile(desktop.file('index.html'));
  return { window, screen: desktop.screen, shell: desktop.shell };
}

test('on Windows, the suite stays in the taskbar without a window, and a dark theme affects only its windows', async () => {
  const { window, screen, shell } = await open('win32');
  const themes = () =>
    screen.locator('[data-theme]').evaluateAll((all) => (all as HTMLElement[]).map(({ dataset }) => dataset.theme));
  shell.application.setTheme('dark');
  await eventually(themes).toEqual(['light', 'dark']);

  const starts: (readonly string[])[] = [];
  shell.application.on('second-instance', (argv) => starts.push(argv));
  await eventually(() => screen.locator('.taskbar .task').count()).toBe(1);
  expect(await screen.locator('.taskbar .pinned').count()).toBe(0);
  window.hide();
  await screen.click('.taskbar .pinned');
  await eventually(() => starts).toEqual([['tessaro']]);
  expect(await screen.locator('.taskbar .pinned img').getAttribute('src')).toBe(picture);
});

test('the taskbar is above a full-screen window while it has the keyboard focus', async () => {
  const { window, screen } = await open('win32');
  const isOnTop = () =>
    screen.locator('.taskbar .start').evaluate((start) => {
      const { x, y } = start.getBoundingClientRect();
      return start.contains(document.elementFromPoint(x + 5, y + 5));
    });
  window.setFullScreen(true);
  await eventually(isOnTop).toBe(false);
  const [, frame] = screen.frames();
  await frame!.click('#text');
  await screen.keyboard.press('F6');
  await eventually(isOnTop).toBe(true);
  await screen.keyboard.press('F6');
  await eventually(isOnTop).toBe(false);
});

test("a full taskbar doesn't shrink the clock", async () => {
  const { screen, shell } = await open('win32');
  const height = () => screen.locator('.taskbar time').evaluate((clock) => clock.getBoundingClientRect().height);
  await eventually(height).toBeGreaterThan(0);
  const before = await height();
  const bounds = { x: 0, y: 0, width: 300, height: 200 };
  for (let more = 0; more < 12; more += 1) {
    shell.windows.create({
      bounds,
      title: `A long title of window ${more}`,
      page: { rights: { kind: 'menu', origins: [] } },
    });
  }
  await eventually(() => screen.locator('.taskbar .task').count()).toBe(13);
  expect(await height()).toBe(before);
});

test('macOS has a default menu, whose entries for zoom, editing and quitting work', async () => {
  const { window, screen, shell } = await open('darwin');
  const choose = async (menu: string, entry: string) => {
    await screen.click(`.menu-bar >> text="${menu}"`);
    await screen.click(`.menu >> text="${entry}"`);
  };
  const width = () => window.page.run('innerWidth');
  await choose('View', 'Zoom In');
  await choose('View', 'Zoom In');
  await eventually(width).toBe(350);
  await choose('View', 'Actual Size');
  await eventually(width).toBe(420);
  await window.page.run(`document.body.contentEditable = true; getSelection().selectAllChildren(text), 1`);
  await choose('Edit', 'Delete');
  await eventually(() => window.page.run('document.body.innerText.trim()')).toBe('');

  const quit = new Promise<void>((resolve) => shell.application.on('will-quit', () => resolve()));
  await choose('Tessaro', 'Quit Tessaro');
  await quit;
});

test('the macOS menus and the clock use the language of the system', async () => {
  const { screen } = await open('darwin', ['de-DE', 'en']);
  await screen.click('.menu-bar >> text="Tessaro"');
  const entries = await screen.locator('.menu').first().innerText();
  for (const entry of ['Dienste', 'Andere ausblenden', 'Alle einblenden']) expect(entries).toContain(entry);
  expect(await screen.locator('.menu-bar time').getAttribute('lang')).toBe('de-DE');
});

test('on macOS, a window moves to new bounds with an animation only if requested', async () => {
  const { window, screen } = await open('darwin');
  const left = () => screen.locator('.window').evaluate((box) => box.getBoundingClientRect().x);
  const moves = () => screen.evaluate('window.moves');
  await screen.evaluate("window.moves = 0; addEventListener('transitionrun', () => { moves += 1 })");
  window.setBounds({ x: 700 }, { animate: true });
  expect(window.bounds().x).toBe(700);
  await eventually(left).toBe(700);
  expect(await moves()).toBe(1);
  window.setBounds({ x: 100 });
  await eventually(left).toBe(100);
  expect(await moves()).toBe(1);
});

test('the developer tools run scripts in a page, and report whether they are open', async () => {
  const { window, screen } = await open('win32');
  const { page } = window;
  page.openDevTools();
  expect(page.isDevToolsOpen()).toBe(true);
  await screen.fill('.script-field', 'document.title + 1');
  await screen.press('.script-field', 'Enter');
  await eventually(() => screen.locator('.lines p').allTextContents()).toEqual(['document.title + 1', '"Page1"']);
  await screen.press('.script-field', 'ArrowUp');
  expect(await screen.inputValue('.script-field')).toBe('document.title + 1');
  page.closeDevTools();
  await eventually(() => screen.locator('.console').count()).toBe(0);
  expect(page.isDevToolsOpen()).toBe(false);
  page.openDevTools();
  window.destroy();
  expect(desktop.shell.desktop.foreground()).toBeUndefined();
});
