import { afterAll, afterEach, beforeAll, expect, test } from 'vitest';
import type { RevealerRemoteState } from '#widgets/revealer';
import type { Hands } from '../gestures/input.fixture.ts';
import { type Peer, WidgetDesk } from './widget-desk.fixture.ts';

let desk: WidgetDesk;
beforeAll(async () => {
  desk = await WidgetDesk.open();
  await desk.signIn('ada@school.example');
});
afterEach(() => desk.clear());
afterAll(() => desk?.close());

type Shared = { revealer: RevealerRemoteState | null };

async function openRevealer(launchInput?: 'keyboard'): Promise<{ hands: Hands; peer: Peer<Shared> }> {
  const peer = await desk.openPeer<Shared>('revealer', 'revealer-sync');
  const hands = await desk.openWidget('revealer', launchInput);
  await hands.page.getByRole('button', { name: 'Revealer', exact: true }).waitFor();
  await expect.poll(async () => (await peer.state()).revealer).toMatchObject(closed);
  return { hands, peer };
}

const closed = { extent: 720, canvasWidth: 1280, canvasHeight: 720 };

/** Whether the screen below is covered at a place: what a class would see there. */
function isCovered({ page }: Hands, x: number, y: number): Promise<boolean> {
  const read = ([x, y]: readonly number[]) =>
    document.querySelector('canvas')!.getContext('2d')!.getImageData(x!, y!, 1, 1).data[3] === 255;
  return page.evaluate(read, [x, y]);
}

test.each<[string, (hands: Hands) => Promise<void>, Partial<RevealerRemoteState>]>([
  [
    'the mouse',
    (hands) =>
      hands.stroke([
        [600, 200],
        [600, 300],
        [600, 400],
      ]),
    { direction: 'bottom-to-top', extent: 520 },
  ],
  [
    'a finger',
    async (hands) => {
      await hands.touch({ 1: [900, 300] });
      for (const x of [800, 700, 600]) await hands.slide({ 1: [x, 300] });
      await hands.lift(1);
    },
    { direction: 'left-to-right', extent: 980 },
  ],
  ['the wheel', (hands) => hands.wheel([600, 300], -120), { direction: 'top-to-bottom', extent: 600 }],
  ['an arrow key', ({ page }) => page.keyboard.press('ArrowRight'), { direction: 'right-to-left', extent: 1180 }],
  [
    'the arrow key of a remote control',
    ({ page }) => page.evaluate(() => void window.dispatchEvent(new KeyboardEvent('keydown', { key: 'ArrowDown' }))),
    { direction: 'bottom-to-top', extent: 620 },
  ],
])('%s pulls the cover back, which is closed again in the next window', async (_, pull, expected) => {
  const { hands, peer } = await openRevealer();
  await pull(hands);
  await expect.poll(async () => (await peer.state()).revealer).toMatchObject(expected);
});

test('a cover follows another surface and tells nothing back', async () => {
  const { hands, peer } = await openRevealer();
  const state = { direction: 'left-to-right', extent: 100, canvasWidth: 400, canvasHeight: 300 } as const;
  await peer.tell({ revealer: state });
  await expect.poll(() => isCovered(hands, 330, 300)).toBe(false);
  await expect.poll(() => isCovered(hands, 310, 300)).toBe(true);
  await hands.pause(100);
  expect((await peer.state()).revealer).toEqual(state);
});
