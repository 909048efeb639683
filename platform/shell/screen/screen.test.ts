import { afterAll, afterEach, beforeAll, expect, test } from 'vitest';
import type { FromPage, FromScreen } from '#platform/shell/wire';
import { ScreenFixture } from './screen.fixture.ts';

const box = (left: number, top: number, width = 120, height = 60) =>
  `position:absolute;left:${left}px;top:${top}px;width:${width}px;height:${height}px`;

const pages = {
  'pages/': `<title>Below</title><body style="margin:0">
    <button style="${box(20, 20)}" onclick="this.textContent += '!'">below</button>
    <input id="field" style="${box(20, 100, 200, 24)}"><div style="${box(0, 200, 400, 60)};-webkit-app-region:drag">
    <button id="inside" style="-webkit-app-region:no-drag" onclick="this.textContent += '!'">no drag</button></div>`,
  'bar/': `<body style="margin:0"><div id="bar" style="${box(300, 40, 200, 50)};background:#e36" onclick="this.textContent='clicked'">bar</div>
    <script>bar.onmouseenter = () => bar.textContent = 'over'; bar.onmouseleave = () => bar.textContent = 'away'</script>`,
  'loader/': `<body style="margin:0"><button id="first">first</button><iframe src="/inner" style="${box(10, 60, 300, 150)}"></iframe>`,
  'order/': `<body><input type="radio" name="r" id="r1"><input type="radio" name="r" id="r2" checked><div id="host"></div>
    <button disabled>no</button><a id="link" href="#">link</a><dialog id="dialog"><button id="ok">ok</button><input id="name" value="Ada"></dialog>
    <script>host.attachShadow({ mode: 'open' }).innerHTML = '<button id="shadow">s</button>'</script>`,
  'loader/inner': `<button id="one">one</button><button id="two">two</button>`,
};

let screen: ScreenFixture;
beforeAll(async () => {
  screen = await ScreenFixture.open(pages);
}, 60_000);
afterAll(() => screen?.end());
afterEach(() => {
  for (const id of [...screen.windows.keys()]) screen.close(id);
  screen.heard.length = 0;
});

const heardFromPage = <Type extends FromPage['type']>(view: number, type: Type) =>
  (screen.heardFromPage.get(view) ?? []).filter((message) => message.type === type) as Extract<
    FromPage,
    { type: Type }
  >[];
const heard = <Type extends FromScreen['type']>(type: Type) =>
  screen.heard.filter((message) => message.type === type) as Extract<FromScreen, { type: Type }>[];

test('a page has its bridge from its first script on, and is its own parent', async () => {
  screen.show({ id: 1, page: ['pages', ''] });
  const frame = await screen.frame(1);
  const seen =
    '[parent === window, window.name, navigator.userAgent, crossOriginIsolated, bridge.args, Object.isFrozen(bridge)]';
  expect(await frame.evaluate(seen)).toEqual([
    true,
    '',
    'Fixture QuilvaneTessaro/1',
    true,
    ['tessaro', '--load=1'],
    true,
  ]);
  expect(heardFromPage(1, 'loaded')).toMatchObject([{ title: 'Below' }]);
});

test('calls are answered, bytes survive, refusals reject, events arrive, scripts run', async () => {
  screen.show({ id: 1, page: ['pages', ''] });
  const frame = await screen.frame(1);
  expect(await frame.evaluate('bridge.call("echo", new Uint8Array([1, 255])).then((bytes) => [...bytes])')).toEqual([
    1, 255,
  ]);
  screen.answer = () => {
    throw new TypeError('Nobody answers');
  };
  expect(await frame.evaluate('bridge.call("nobody").catch((error) => error.name + error.message)')).toBe(
    'TypeErrorNobody answers',
  );

  await frame.evaluate('bridge.listen("news", (...args) => { window.news = args })');
  screen.tellPage(1, { type: 'event', channel: 'news', args: [1, undefined, { two: 2 }] });
  await expect.poll(() => frame.evaluate('window.news')).toEqual([1, undefined, { two: 2 }]);

  screen.tellPage(1, { type: 'run', id: 7, script: 'Promise.resolve(document.title)' });
  screen.tellPage(1, { type: 'run', id: 8, script: 'nothing.here' });
  await expect
    .poll(() => heardFromPage(1, 'ran'))
    .toMatchObject([
      { id: 7, value: 'Below' },
      { id: 8, error: 'ReferenceError: nothing is not defined' },
    ]);
});

test('a page that is loaded again gets its new name, and the keyboard when it had it', async () => {
  screen.show({ id: 1, page: ['pages', ''] });
  await (await screen.frame(1)).click('#field');
  screen.load(1);
  await expect.poll(() => heardFromPage(1, 'loaded')).toHaveLength(0);
  const frame = await screen.frame(1);
  await expect.poll(() => frame.evaluate('[bridge.args.at(-1), document.hasFocus()]')).toEqual(['--load=2', true]);
});

test('a window is moved by its title bar and resized by its corner, without loading its page again', async () => {
  screen.show({ id: 1, page: ['pages', ''], traits: { minimumSize: { width: 300, height: 200 } } });
  await screen.frame(1);
  await screen.pull([300, 95], [360, 145]);
  expect(screen.windows.get(1)?.bounds).toEqual({ x: 160, y: 130, width: 420, height: 300 });
  await screen.pull([581, 431], [300, 600]);
  expect(screen.windows.get(1)?.bounds).toEqual({ x: 160, y: 130, width: 300, height: 469 });
  expect(heard('resize').at(-1)).toMatchObject({ edge: 'bottom-right', done: true });
  await screen.pull([300, 145], [300, -50]);
  expect(screen.windows.get(1)?.bounds.y).toBe(0);
  expect(heardFromPage(1, 'started')).toHaveLength(1);
});

test('a frameless window is dragged by the region that its page gives, but not by what that leaves out', async () => {
  screen.show({ id: 1, page: ['pages', ''], frame: false });
  const frame = await screen.frame(1);
  await screen.pull([300, 300], [340, 320]);
  expect(screen.windows.get(1)?.bounds).toMatchObject({ x: 140, y: 100 });
  await frame.click('#inside');
  expect(await frame.textContent('#inside')).toBe('no drag!');
});

test('clicks pass through an overlay, which still sees the pointer, until the main process says otherwise', async () => {
  screen.show({ id: 1, page: ['pages', ''], bounds: { x: 0, y: 0, width: 600, height: 400 } });
  const full = { bounds: { x: 0, y: 0, width: 1280, height: 720 }, frame: false, transparent: true };
  screen.show({ id: 2, page: ['bar', ''], ...full, traits: { clicks: 'through-with-moves' } });
  const [below, overlay] = [await screen.frame(1), await screen.frame(2)];
  await expect
    .poll(async () => {
      await screen.page.mouse.click(60, 80);
      return below.textContent('button');
    })
    .toMatch(/below!+/);
  await expect
    .poll(async () => {
      await screen.page.mouse.move(350, 60 + Math.random());
      return overlay.textContent('#bar');
    })
    .toBe('over');
  await screen.page.mouse.move(100, 300);
  await expect.poll(() => overlay.textContent('#bar')).toBe('away');

  screen.show({ id: 2, traits: { clicks: 'taken' } });
  screen.order([1, 2]);
  await screen.settle();
  await screen.page.mouse.click(350, 60);
  expect(await overlay.textContent('#bar')).toBe('clicked');
});

test('a transparent page stays transparent in a dark colour scheme', async () => {
  const full = { bounds: { x: 0, y: 0, width: 600, height: 400 } };
  screen.show({ id: 1, page: ['bar', ''], frame: false, transparent: true, ...full });
  const frame = await screen.frame(1);
  await screen.page.mouse.move(900, 500);
  await screen.settle();
  const before = await screen.page.screenshot({ clip: { x: 0, y: 200, width: 300, height: 100 } });
  await frame.evaluate('document.documentElement.style.colorScheme = "dark"');
  await screen.settle();
  await screen.settle();
  const after = await screen.page.screenshot({ clip: { x: 0, y: 200, width: 300, height: 100 } });
  expect(after.equals(before)).toBe(true);
});

test('what is typed goes to the window in front, and its declared keys to the main process', async () => {
  screen.show({ id: 1, page: ['pages', ''], keys: [{ key: 'ArrowDown' }, { key: 'f', modifiers: { control: true } }] });
  screen.show({ id: 2, page: ['pages', ''], bounds: { x: 600, y: 80, width: 420, height: 300 } });
  const [front, behind] = [await screen.frame(1), await screen.frame(2)];
  await front.click('#field');
  await behind.evaluate('field.focus()');
  await screen.settle();
  await front.evaluate('addEventListener("keydown", ({ key }) => { window.keys = (window.keys ?? "") + key })');
  await screen.page.keyboard.type('a');
  await screen.page.keyboard.press('ArrowDown');
  await screen.page.keyboard.press('f');
  expect(await front.evaluate('[field.value, keys]')).toEqual(['af', 'af']);
  expect(await behind.evaluate('field.value')).toBe('');
  expect(heardFromPage(1, 'key').map(({ input }) => `${input.type} ${input.key}`)).toEqual([
    'keyDown ArrowDown',
    'keyUp ArrowDown',
  ]);
});

test('windows of one app share their storage, another app has its own', async () => {
  for (const [id, app] of [
    [1, 'pages'],
    [2, 'pages'],
    [3, 'bar'],
  ] as const)
    screen.show({ id, page: [app, ''] });
  const [one, two, other] = [await screen.frame(1), await screen.frame(2), await screen.frame(3)];
  await one.evaluate('localStorage.setItem("kept", "yes")');
  expect(await two.evaluate('localStorage.getItem("kept")')).toBe('yes');
  expect(await other.evaluate('localStorage.getItem("kept")')).toBeNull();
});

test('a page gets no window of its own: scripts and links that want one are reported', async () => {
  screen.show({ id: 1, page: ['pages', ''] });
  const frame = await screen.frame(1);
  expect(await frame.evaluate('window.open("spinner.html?label=Rad")')).toBeNull();
  await frame.evaluate(`document.body.insertAdjacentHTML('beforeend', '<div id="links" style="position:absolute;top:150px">' +
    '<a href="/one" target="_blank">one</a> <a id="no" href="/two" target="_blank">two</a> <a href="#three">three</a></div>');
    links.onclick = (event) => { event.stopPropagation(); if (event.target.id === 'no') event.preventDefault() }`);
  for (const link of ['one', 'two', 'three']) await frame.click(`text=${link}`);
  const base = `http://pages.tessaro.localhost:${screen.port}/`;
  await expect.poll(() => heardFromPage(1, 'url')).toMatchObject([{ url: `${base}#three` }]);
  expect(heardFromPage(1, 'window-open').map(({ url }) => url)).toEqual([
    `${base}spinner.html?label=Rad`,
    `${base}one`,
  ]);
});

test('a frame inside a page finds its parent and has no bridge, and a press in it is a press on the window', async () => {
  screen.show({ id: 1, page: ['loader', ''] });
  const loader = await screen.frame(1);
  const inner = loader.childFrames()[0]!;
  expect(
    await inner.evaluate('[parent !== window, typeof bridge, typeof parent.bridge, parent.parent === parent]'),
  ).toEqual([true, 'undefined', 'object', true]);
  await inner.click('#two');
  await expect.poll(() => heardFromPage(1, 'press')).toHaveLength(1);
});

test('an injected Tab goes through frames and starts again, unless the page prevents it', async () => {
  screen.show({ id: 1, page: ['loader', ''] });
  screen.focus(1);
  const loader = await screen.frame(1);
  const inner = loader.childFrames()[0]!;
  const focused = async () => {
    const outside = await loader.evaluate('document.activeElement.id || document.activeElement.localName');
    return outside === 'iframe' ? inner.evaluate('document.activeElement.id') : outside;
  };
  const tab = async (shift: boolean) => {
    screen.tellPage(1, { type: 'tab', step: 'keyDown', shift });
    screen.tellPage(1, { type: 'tab', step: 'keyUp', shift });
    await screen.settle();
    return focused();
  };
  const way = [];
  for (const shift of [false, false, false, false, true, true]) way.push(await tab(shift));
  expect(way).toEqual(['first', 'one', 'two', 'first', 'two', 'one']);

  await loader.evaluate(`first.focus(); addEventListener('keydown', (event) => event.preventDefault())`);
  expect(await tab(false)).toBe('first');
});

test('an injected Tab stops where a real one would', async () => {
  screen.show({ id: 1, page: ['order', ''] });
  screen.focus(1);
  const frame = await screen.frame(1);
  const stops = async (count: number) => {
    const way = [];
    for (let press = 0; press < count; press += 1) {
      screen.tellPage(1, { type: 'tab', step: 'keyDown', shift: false });
      await screen.settle();
      way.push(await frame.evaluate('document.activeElement.id'));
    }
    return way;
  };
  expect(await stops(4)).toEqual(['r2', 'host', 'link', 'r2']);
  expect(await frame.evaluate('r2.matches(":focus-visible")')).toBe(true);
  await frame.evaluate('dialog.showModal()');
  expect(await stops(2)).toEqual(['name', 'ok']);
  await screen.page.keyboard.press('Tab');
  await screen.page.keyboard.press('x');
  expect(await frame.evaluate('document.getElementById("name").value')).toBe('x');
});

test('a real Tab stays in its window', async () => {
  screen.show({ id: 1, page: ['pages', ''] });
  screen.show({ id: 2, page: ['pages', ''], bounds: { x: 600, y: 80, width: 420, height: 300 } });
  const frame = await screen.frame(1);
  await frame.click('#field');
  const way = [];
  for (let press = 0; press < 3; press += 1) {
    await screen.page.keyboard.press('Tab');
    way.push(await frame.evaluate('document.hasFocus() && document.activeElement.id'));
  }
  expect(way).toEqual(['inside', '', 'field']);
});

test('the stack is drawn as sent, with the taskbar below what stays on top', async () => {
  const full = { bounds: { x: 0, y: 0, width: 1280, height: 720 } };
  screen.show({ id: 1, owner: 'other', ...full });
  screen.show({ id: 2, owner: 'other', ...full });
  const top = (x: number, y: number) =>
    screen.page.evaluate(
      ([left, top]) => {
        const found = document.elementFromPoint(left!, top!)?.closest('section, nav');
        return found?.ariaLabel;
      },
      [x, y],
    );
  screen.show({ id: 1, traits: { title: 'one' } });
  screen.show({ id: 2, traits: { title: 'two' } });
  screen.order([2, 1]);
  await screen.settle();
  expect([await top(600, 300), await top(600, 700)]).toEqual(['one', 'Taskbar']);
  screen.show({ id: 1, traits: { level: { name: 'screen-saver', relative: 1 } } });
  screen.order([2, 1]);
  await screen.settle();
  expect(await top(600, 700)).toBe('one');
  screen.show({ id: 1, visible: false });
  await screen.settle();
  expect([await top(600, 300), await top(600, 700)]).toEqual(['two', 'Taskbar']);
});

test('displays are added from the keyboard, and locking covers the desktop', async () => {
  await screen.page.focus('.start');
  for (const key of ['Enter', 'ArrowDown', 'ArrowDown', 'ArrowRight', 'Enter']) await screen.page.keyboard.press(key);
  await expect
    .poll(() => heard('displays'))
    .toEqual([{ type: 'displays', change: { kind: 'add', size: { width: 1280, height: 720 } } }]);
  screen.change({ locked: true });
  await screen.page.waitForSelector('.lock');
  await screen.page.keyboard.press('a');
  await expect.poll(() => heard('power')).toEqual([{ type: 'power', event: 'unlock-screen' }]);
  screen.change({ locked: false });
});
