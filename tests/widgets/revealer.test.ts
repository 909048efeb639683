/*
 * Opens the cover widget and checks how far it covers the screen after gestures, keys, remote
 * changes and a restart of the graphics. Two views of the same cover are compared: the state that
 * a peer reads on the sync channel, and the pixels of the canvas itself. Each test begins with a
 * closed cover, and the opening helper waits for that. The desk and its first teacher are shared,
 * so a test that changes a setting for this teacher has to put it back.
 */
import { afterAll, afterEach, beforeAll, expect, test } from 'vitest';
import type { RevealerRemoteState } from '#widgets/revealer';
import type { Hands } from '../gestures/input.fixture.ts';
import { type Peer, press, WidgetDesk } from './widget-desk.fixture.ts';

let desk: WidgetDesk;
beforeAll(async () => {
  desk = await WidgetDesk.open();
  await desk.signIn('ada@school.example');
});
afterEach(() => desk.clear());
afterAll(() => desk?.close());

type Shared = { revealer: RevealerRemoteState | null };

async function openRevealer(launchInput?: 'keyboard'): Promise<{ hands: Hands; peer: Peer<Shared> }> {
  // The peer joins the channel before the widget opens, so it is there for the first state that
  // the widget sends.
  const peer = await desk.openPeer<Shared>('revealer', 'revealer-sync');
  const hands = await desk.openWidget('revealer', launchInput);
  await hands.page.getByRole('button', { name: 'Revealer', exact: true }).waitFor();
  await expect.poll(async () => (await peer.state()).revealer).toMatchObject(closed);
  return { hands, peer };
}

/**
 * The extent is the length that is still covered, here the full height of 720. The direction is
 * left open. The function above reads this constant only when a test calls it, so the order of the
 * two does no harm.
 */
const closed = { extent: 720, canvasWidth: 1280, canvasHeight: 720 };

/** Whether the screen below is covered at a place: what a class would see there. */
function isCovered({ page }: Hands, x: number, y: number): Promise<boolean> {
  // The fourth byte of a pixel is its opacity, and 255 means fully opaque. The function runs in
  // the page, where it can't see the test's variables, so the place is passed as an argument.
  const read = ([x, y]: readonly number[]) =>
    document.querySelector('canvas')!.getContext('2d')!.getImageData(x!, y!, 1, 1).data[3] === 255;
  return page.evaluate(read, [x, y]);
}

// The expected extent is the full side less the distance moved. The mouse goes down from 200 to
// 400, so 720 - 200 = 520 stay covered, and the finger goes 300 to the left, so 1280 - 300 = 980.
// The wheel takes 120 from the height. An arrow key takes 100, from 1280 if sideways and from 720
// if up or down.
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
  ['an arrow key', (hands) => press(hands, 'ArrowRight', 'keyboard'), { direction: 'right-to-left', extent: 1180 }],
  [
    'a remote control',
    (hands) => press(hands, 'ArrowDown', 'remote control'),
    { direction: 'bottom-to-top', extent: 620 },
  ],
])('%s opens the cover, and the next window starts closed', async (_, pull, expected) => {
  // The row before has left the cover partly open on the same desk, and openRevealer passes only
  // if the new window is closed again.
  const { hands, peer } = await openRevealer();
  await pull(hands);
  await expect.poll(async () => (await peer.state()).revealer).toMatchObject(expected);
});

test("a cover follows a change on another surface, and doesn't send it back", async () => {
  const { hands, peer } = await openRevealer();
  // The other surface has another size, so the extent is scaled: 100 of 400 is a quarter, and a
  // quarter of 1280 is 320. The cover therefore ends between the two places checked below, 310 and
  // 330.
  const state = { direction: 'left-to-right', extent: 100, canvasWidth: 400, canvasHeight: 300 } as const;
  await peer.tell({ revealer: state });
  await expect.poll(() => isCovered(hands, 330, 300)).toBe(false);
  await expect.poll(() => isCovered(hands, 310, 300)).toBe(true);
  // The pause leaves time for an answer to arrive. One from this window would carry its own size
  // of 1280 by 720, and the comparison would fail.
  await hands.pause(100);
  expect((await peer.state()).revealer).toEqual(state);
});

test('the screen stays covered during and after a restart of the graphics process', async () => {
  const { hands } = await openRevealer();
  const tell = (event: string) =>
    hands.page.evaluate((event) => {
      // The loss is only played: reset empties the canvas, and the event is sent by hand. Its
      // listeners have run when dispatchEvent returns, so the background is read in the same step.
      const canvas = document.querySelector('canvas')!;
      canvas.getContext('2d')!.reset();
      canvas.dispatchEvent(new Event(event));
      return getComputedStyle(canvas).backgroundColor;
    }, event);
  // While the canvas is empty, a black background has to cover the screen. Afterwards it must go,
  // and the pixels have to be drawn again, since isCovered doesn't see the background.
  expect(await tell('contextlost')).toBe('rgb(0, 0, 0)');
  expect(await tell('contextrestored')).toBe('rgba(0, 0, 0, 0)');
  await expect.poll(() => isCovered(hands, 600, 300)).toBe(true);
});

test('in direct mode, the edge moves to the pointer and follows it', async () => {
  const { hands, peer } = await openRevealer();
  const { page } = hands;
  const toggleDirectMovement = async () => {
    await page.getByRole('button', { name: 'Settings' }).click();
    await page.getByRole('tab', { name: 'Interaction' }).click();
    await page.getByRole('switch').click();
    await page.getByRole('button', { name: 'Close settings' }).click();
  };
  await toggleDirectMovement();
  // The edge goes to the pointer itself: 720 - 400 = 320 remain, where the same way would leave
  // 520 without direct mode. The tap at 600 then leaves 720 - 600 = 120.
  await hands.stroke([
    [600, 200],
    [600, 250],
    [600, 400],
  ]);
  await expect.poll(async () => (await peer.state()).revealer).toMatchObject({ extent: 320 });
  await hands.tap([[300, 600]]);
  await expect.poll(async () => (await peer.state()).revealer).toMatchObject({ extent: 120 });
  // The setting is saved for the teacher, and the following tests use the same one, so it is
  // switched off again.
  await toggleDirectMovement();
});

test.each(['keyboard', 'remote control'] as const)('all controls can be used with the %s alone', async (device) => {
  const { hands } = await openRevealer('keyboard');
  const { page } = hands;
  const keys = async (...names: string[]) => {
    for (const name of names) await press(hands, name, device);
  };
  // This returns an unfinished check: nothing is tested until the caller adds toBe and awaits it.
  const focused = (role: 'button' | 'tab' | 'slider' | 'switch', name: string) =>
    expect.poll(() => page.getByRole(role, { name }).evaluate((element) => element === document.activeElement));

  await keys('Escape', 'ArrowRight');
  await focused('button', 'Settings').toBe(true);
  await keys('Enter');
  await focused('tab', 'Style').toBe(true);
  // ArrowRight and Enter change to the second tab, and two arrows down lead to its slider. Up and
  // down move between the controls, also from a slider, while left and right change its value.
  await keys('ArrowRight', 'Enter', 'ArrowDown', 'ArrowDown');
  await focused('slider', 'Arrow step size').toBe(true);
  await keys('ArrowUp');
  await focused('switch', 'Direct movement').toBe(true);
  await keys('ArrowUp', 'ArrowLeft', 'Enter', 'ArrowDown', 'ArrowDown');
  await focused('button', 'Quilvane purple, selected').toBe(true);
  // Without an emoji font the machine can draw only one.
  const names = (all: Element[]) => all.map(({ ariaLabel }) => ariaLabel!);
  // If there is just one choice, its name stands in for the second. ArrowRight then has nowhere to
  // go, and the checks below still fit.
  const [first, emoji = first!] = await page.locator('[data-decoration-choice]').evaluateAll(names);
  await keys('ArrowDown', 'ArrowDown', 'ArrowRight', 'Enter');
  await focused('button', `${emoji}, selected`).toBe(true);
  // An announcement for screen readers needn't be visible, so it is enough that it is in the page.
  await page.getByText(`${emoji} emoji decoration selected.`).waitFor({ state: 'attached' });
  // A second Enter on the chosen emoji takes it away again, so the run for the other device starts
  // without one.
  await keys('Enter');
  await focused('button', emoji).toBe(true);
  await page.getByText('Emoji decoration removed.').waitFor({ state: 'attached' });
  await keys('ArrowDown', 'ArrowLeft');
  await focused('slider', 'Opacity').toBe(true);
  await expect.poll(() => page.getByRole('slider', { name: 'Opacity' }).getAttribute('aria-valuetext')).toBe('95%');
  // ArrowRight takes back the step to 95%. The test runs once for each device with the same
  // teacher, and the second run expects 95% again.
  await keys('ArrowRight', 'Escape');
  await focused('button', 'Settings').toBe(true);
  // From the settings button, the keys go back to the cover's own button and return to moving the
  // cover. ArrowDown bares the top 100 pixels, so the place at a height of 50 is free.
  await keys('ArrowLeft', 'Enter', 'ArrowDown');
  await expect.poll(() => isCovered(hands, 600, 50)).toBe(false);
});

test('settings are saved only for the teacher who chose them', async () => {
  const chooseOrFind = async (user: string, colour?: string) => {
    await desk.signIn(user);
    const { page } = (await openRevealer()).hands;
    await page.getByRole('button', { name: 'Settings' }).click();
    if (colour) await page.getByRole('button', { name: colour }).click();
    // The locator accepts a single match, so this also fails if two buttons are called selected.
    const chosen = await page.getByRole('button', { name: /selected/ }).getAttribute('aria-label');
    await page.getByRole('button', { name: 'Close settings' }).click();
    return chosen;
  };
  // Ben chooses, Cleo must still find the default, and Ben must find his choice in a new window.
  // Without a colour, the helper only reads.
  expect(await chooseOrFind('ben@school.example', 'Teal')).toBe('Teal, selected');
  expect(await chooseOrFind('cleo@school.example')).toBe('Quilvane purple, selected');
  expect(await chooseOrFind('ben@school.example')).toBe('Teal, selected');
});
