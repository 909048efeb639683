import { afterAll, beforeAll, expect, test } from 'vitest';
import { ScreenFixture } from './screen.fixture.ts';

const pages = {
  'pages/': `<title>Below</title><body style="margin:0"><button style="position:absolute;left:20px;top:20px;width:120px;height:60px"
    onclick="this.textContent += '!'">below</button><input id="field" style="position:absolute;left:20px;top:100px">`,
  'bar/': `<body style="margin:0"><div id="bar" style="position:absolute;left:300px;top:40px;width:200px;height:50px;background:#e36"
    onmouseenter="this.textContent='over'" onmouseleave="this.textContent='away'" onclick="this.textContent='clicked'">bar</div>`,
};
let screen: ScreenFixture;
beforeAll(async () => {
  screen = await ScreenFixture.open(pages);
}, 60_000);
afterAll(() => screen?.close());

test('first look', async () => {
  screen.show({ id: 1, page: ['pages', ''], traits: { title: 'Sign in' } });
  await screen.frame(1);
  screen.show({
    id: 2,
    owner: 'other',
    traits: { title: 'Notes' },
    bounds: { x: 640, y: 200, width: 400, height: 300 },
  });
  screen.focus(1);
  await screen.page.waitForTimeout(300);
  await screen.page.screenshot({ path: '/tmp/ss/win.png' });
  expect(
    await (await screen.frame(1)).evaluate(
      '[window.parent === window, typeof bridge, crossOriginIsolated, navigator.userAgent, window.name, bridge.args]',
    ),
  ).toEqual([]);
}, 60_000);
