import { afterAll, afterEach, beforeAll, expect, test } from 'vitest';
import type { SpotlightRemoteState, SpotlightShape } from '#widgets/spotlight';
import { type Hands, modifier } from '../gestures/input.fixture.ts';
import { type Peer, press, WidgetDesk } from './widget-desk.fixture.ts';

let desk: WidgetDesk;
beforeAll(async () => {
  desk = await WidgetDesk.open();
  await desk.signIn('ada@school.example');
});
afterEach(() => desk.clear());
afterAll(() => desk?.close());

type Shared = { spotlight: SpotlightRemoteState | null };

const centred: SpotlightRemoteState = {
  shape: 'circle',
  x: 640,
  y: 360,
  radius: 100,
  width: 200,
  height: 200,
  canvasWidth: 1280,
  canvasHeight: 720,
};

async function openSpotlight(): Promise<{ hands: Hands; peer: Peer<Shared> }> {
  const peer = await desk.openPeer<Shared>('spotlight', 'spotlight-sync');
  const hands = await desk.openWidget('spotlight');
  await hands.page.getByRole('button', { name: 'Spotlight', exact: true }).waitFor();
  await expect.poll(async () => (await peer.state()).spotlight).toMatchObject({ x: 640, y: 360, radius: 100 });
  return { hands, peer };
}

/** Whether the screen below is clearly seen at a place. */
function isLit({ page }: Hands, x: number, y: number): Promise<boolean> {
  const read = ([x, y]: readonly number[]) =>
    document.querySelector('canvas')!.getContext('2d')!.getImageData(x!, y!, 1, 1).data[3] === 0;
  return page.evaluate(read, [x, y]);
}

async function chooseSettings({ page }: Hands, choose: () => Promise<void>): Promise<void> {
  await page.getByRole('button', { name: 'Settings' }).click();
  await choose();
  await page.getByRole('button', { name: 'Close settings' }).click();
}

test.each<[string, (hands: Hands) => Promise<void>, Partial<SpotlightRemoteState>]>([
  [
    'a drag from anywhere moves the spot',
    (hands) =>
      hands.stroke([
        [200, 200],
        [250, 200],
        [300, 300],
      ]),
    { x: 740, y: 460, radius: 100 },
  ],
  [
    'two fingers that spread make the spot larger',
    async (hands) => {
      await hands.touch({ 1: [300, 300] });
      await hands.touch({ 2: [400, 300] });
      for (const x of [425, 450, 475, 500]) await hands.slide({ 2: [x, 300] });
      await hands.lift(1, 2);
    },
    { radius: 200, width: 400, height: 400 },
  ],
  ['the wheel makes the spot smaller', (hands) => hands.wheel([300, 300], 120), { radius: 95 }],
  [
    'the wheel with Control makes the spot smaller',
    (hands) => hands.wheel([300, 300], 120, modifier.control),
    { radius: 95 },
  ],
  ['an arrow key moves the spot by its size', (hands) => press(hands, 'ArrowLeft', 'keyboard'), { x: 440, y: 360 }],
  [
    'a remote control moves the spot by its size',
    (hands) => press(hands, 'ArrowUp', 'remote control'),
    { x: 640, y: 160 },
  ],
  ['the plus key makes the spot larger', (hands) => press(hands, '+', 'keyboard'), { radius: 108, width: 216 }],
  [
    "arrow keys can't move the spot off the screen",
    (hands) => repeat(5, () => press(hands, 'ArrowDown', 'keyboard')),
    { y: 720 },
  ],
])('%s', async (_, move, expected) => {
  const { hands, peer } = await openSpotlight();
  await move(hands);
  await expect.poll(async () => (await peer.state()).spotlight).toMatchObject(expected);
});

async function repeat(times: number, act: () => Promise<void>): Promise<void> {
  for (let time = 0; time < times; time++) await act();
}

test.each<[SpotlightShape, string, lit: readonly [number, number], dark: readonly [number, number]]>([
  ['circle', 'Circle', [575, 295], [567, 287]],
  ['square', 'Square', [545, 265], [537, 265]],
  ['triangle', 'Triangle', [555, 445], [560, 280]],
  ['heart', 'Heart', [590, 290], [640, 275]],
  ['five-point-star', 'Five-point star', [640, 275], [590, 290]],
  ['sunburst', 'Sunburst', [637, 280], [659, 278]],
])('a spot with the shape %s lights the right area', async (shape, name, lit, dark) => {
  const { hands, peer } = await openSpotlight();
  await chooseSettings(hands, () => hands.page.getByRole('radio', { name }).click());
  await expect.poll(async () => (await peer.state()).spotlight?.shape).toBe(shape);
  await expect.poll(() => isLit(hands, ...lit)).toBe(true);
  expect(await isLit(hands, 640, 370)).toBe(true);
  expect(await isLit(hands, ...dark)).toBe(false);
});

test('while the settings are open, the spot is shown beside them, and then in its old place again', async () => {
  const { hands, peer } = await openSpotlight();
  const { page } = hands;
  await page.getByRole('button', { name: 'Settings' }).click();
  const dialog = (await page.getByRole('dialog').boundingBox())!;
  // The middle of the spot, which every shape leaves clear.
  await expect.poll(() => isLit(hands, dialog.x - 120, 370)).toBe(true);
  expect(await isLit(hands, 640, 360)).toBe(false);
  await page.getByRole('radio', { name: 'Square' }).click();
  await expect.poll(async () => (await peer.state()).spotlight).toMatchObject({ shape: 'square', x: 640, y: 360 });
  await page.getByRole('radio', { name: 'Circle' }).click();
  await page.getByRole('button', { name: 'Close settings' }).click();
  await expect.poll(() => isLit(hands, 640, 360)).toBe(true);
});

test('a tap beside the settings closes only them, also on the button that closes the widget', async () => {
  const { page } = (await openSpotlight()).hands;
  const close = page.getByRole('button', { name: 'Close spotlight' });
  const { x, y } = (await close.boundingBox())!;
  await close.evaluate((button) => button.addEventListener('click', () => button.setAttribute('data-pressed', '')));
  await page.getByRole('button', { name: 'Settings' }).click();
  await page.touchscreen.tap(x + 10, y + 10);
  await page.getByRole('dialog').waitFor({ state: 'detached' });
  // By the end of another tap, the click of the first would have come.
  await page.touchscreen.tap(100, 100);
  expect(await close.getAttribute('data-pressed')).toBeNull();
  await page.touchscreen.tap(x + 10, y + 10);
  await expect.poll(() => close.getAttribute('data-pressed')).toBe('');
});

test('the spot stays clear if the area around it is decorated with emoji', async () => {
  const { hands } = await openSpotlight();
  const emoji = hands.page.locator('[data-decoration-choice]').first();
  await chooseSettings(hands, () => emoji.click());
  const drawn = () =>
    hands.page.evaluate(() => {
      const { data } = document.querySelector('canvas')!.getContext('2d')!.getImageData(0, 0, 256, 256);
      return new Set(new Uint32Array(data.buffer)).size > 1;
    });
  await expect.poll(drawn).toBe(true);
  expect(await isLit(hands, 640, 360)).toBe(true);
  await chooseSettings(hands, () => emoji.click());
});

test('a click outside the custom colour closes it, and the settings can still be used by keyboard', async () => {
  const { page } = (await openSpotlight()).hands;
  await page.getByRole('button', { name: 'Settings' }).click();
  const custom = page.getByRole('button', { name: 'Custom colour' });
  await custom.click();
  await page.getByRole('dialog', { name: 'Custom colour' }).waitFor();
  await page.mouse.click(30, 30);
  await expect.poll(() => custom.evaluate((button) => button === document.activeElement)).toBe(true);
  await page.keyboard.press('Escape');
  await page.getByRole('dialog').waitFor({ state: 'detached' });
});

test('in direct mode, a tap moves the spot to its position', async () => {
  const { hands, peer } = await openSpotlight();
  const { page } = hands;
  await chooseSettings(hands, async () => {
    await page.getByRole('radio', { name: 'Circle' }).click();
    await page.getByRole('tab', { name: 'Interaction' }).click();
    await page.getByRole('switch').click();
  });
  await hands.tap([[200, 500]]);
  await expect.poll(async () => (await peer.state()).spotlight).toMatchObject({ x: 200, y: 500 });
  await hands.pause(300);
  expect((await peer.state()).spotlight).toMatchObject({ x: 200, y: 500 });
  expect(await isLit(hands, 200, 500)).toBe(true);
});

test('a spot from another surface is scaled to this screen, and an arrow key moves it by its size here', async () => {
  const { hands, peer } = await openSpotlight();
  await hands.wheel([300, 300], 120);
  await expect.poll(async () => (await peer.state()).spotlight).toMatchObject({ radius: 95 });
  await peer.tell({
    spotlight: { ...centred, shape: 'heart', x: 80, y: 90, canvasWidth: 320, canvasHeight: 180, width: 50, height: 50 },
  });
  // Its left edge has arrived.
  await expect.poll(() => isLit(hands, 221, 319)).toBe(true);
  await press(hands, 'ArrowRight', 'keyboard');
  await expect
    .poll(async () => (await peer.state()).spotlight)
    .toMatchObject({ shape: 'heart', x: expect.closeTo(520, -1), y: 360 });
  await hands.page.getByText('Spotlight in the center. Heart, 200 by 200 pixels.').waitFor({ state: 'attached' });
  await chooseSettings(hands, () => hands.page.getByRole('radio', { name: 'Heart, selected' }).waitFor());
});

test('in Arabic, the page is right-to-left and the arrow keys are reversed', async () => {
  const { hands, peer } = await openSpotlight();
  const { page } = hands;
  await peer.speak('ar');
  await expect.poll(() => page.evaluate(() => document.body.dir)).toBe('rtl');
  await press(hands, 'Escape', 'keyboard');
  await press(hands, 'ArrowLeft', 'keyboard');
  const settings = page.getByRole('button', { name: 'Settings' });
  await expect.poll(() => settings.evaluate((button) => button === document.activeElement)).toBe(true);
});
