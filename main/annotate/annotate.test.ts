/*
 * Drives the drawing layer through a simulated desktop: each test plays the page by sending it
 * channel messages and then checks the window's visibility, the menu messages the page heard and
 * the callbacks that were told to go on. Most tests first show the layer and report the page as
 * ready, because the layer becomes visible only after that. Tests of time limits then switch to
 * fake timers and replace the page's script runner, so that minutes pass instantly. The last test
 * is separate and checks only the arithmetic that places the mini bar.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { type AnnotateActivity, IpcChannel } from '#bridge';
import { installShell } from '#platform/shell';
import { type BrowserShell, createTestShell } from '#platform/shell/browser';
import { createGovernance, SuiteMembers } from '../windows/index.ts';
import { AnnotateLayer } from './annotate-layer.ts';
import { placeOverEye } from './annotate-mini-bar-window.ts';

let desktop: BrowserShell;
let layer: AnnotateLayer;

// Each test gets its own desktop and layer, so windows, heard messages and waiting quits can't
// leak from one test into the next. The shell is installed before the layer is created.
beforeEach(() => {
  process.env.DIST = '/suite/dist-deskhost';
  vi.spyOn(console, 'log').mockReturnValue();
  desktop = createTestShell();
  installShell(desktop);
  layer = new AnnotateLayer({ governance: createGovernance(), members: new SuiteMembers() });
});

// Several tests fake the clock. Without this, later tests that really wait, such as the one for
// 600 ms, would hang on a timer that nobody advances.
afterEach(() => void vi.useRealTimers());

/** The menu messages that Annotate's page has received. */
const heard = () =>
  desktop.simulate
    .page(layer.window!.page)
    .heard.map(({ args: [text] }) => (JSON.parse(text as string) as { msg: string }).msg);

/** Makes the page busy for this long: it runs scripts only afterwards. */
function keepBusy(milliseconds: number) {
  // The promise settles through a timer, so under fake timers the page answers only when the test
  // advances the clock, even with 0 milliseconds.
  vi.spyOn(layer.window!.page, 'run').mockImplementation(
    () => new Promise((resolve) => setTimeout(() => resolve(true), milliseconds)),
  );
}

/** Waits until the page has loaded, and reports that it is ready. */
async function sendReady() {
  const { page } = layer.window!;
  // A page that has already loaded won't send the event again, so waiting for it without this
  // check would hang the second call in a test.
  if (page.isLoading() || !page.url())
    await new Promise<void>((resolve) => page.once('load-finished', () => resolve()));
  const simulated = desktop.simulate.page(page);
  simulated.send(IpcChannel.MESSAGE_INTERFACE_READY);
  return simulated;
}

test('Annotate covers the screen only when its page is ready', async () => {
  layer.show();
  expect(layer.window?.isVisible()).toBe(false);
  await sendReady();
  await vi.waitFor(() => expect(layer.window?.isVisible()).toBe(true));
  // The order matters: the page hears that Annotate is open before it is told to show the
  // drawings.
  const opening = ['on-menu-state-change', 'open-annotate', 'show-annotate-drawings'];
  expect(heard()).toEqual(opening);

  // The page was reloaded and doesn't know that the layer is open.
  await sendReady();
  // The list of heard messages keeps growing, so the same three messages must appear a second time
  // after the second ready message.
  await vi.waitFor(() => expect(heard()).toEqual([...opening, ...opening]));
});

test('Annotate stays hidden if it is closed before it was shown', async () => {
  layer.show();
  await sendReady();
  layer.hide();
  // Waits in real time, so that a delayed step that would still show the window has the chance to
  // run and fail the test.
  await new Promise((resolve) => setTimeout(resolve, 600));
  expect(layer.window?.isVisible()).toBe(false);
  expect(heard()).not.toContain('show-annotate-drawings');
});

test('if the screen can’t be captured, the toolbar is shown again', async () => {
  vi.spyOn(console, 'error').mockReturnValue();
  layer.prepare();
  vi.spyOn(desktop.capture, 'screen').mockRejectedValue(new Error('no screen'));
  const page = await sendReady();
  page.send(IpcChannel.ANNOTATE_SCREEN_CAPTURE_START);
  // The first message heard is left out, and the comparison covers the two that bring the toolbar
  // back after the failed capture.
  await vi.waitFor(() => expect(heard().slice(1)).toEqual(['open-annotate', 'show-annotate-drawings']));
});

test('a screenshot is discarded if another one was requested in the meantime', async () => {
  layer.prepare();
  // Holds the resolver of each capture, so the test decides when a picture arrives. The length of
  // the list tells how many captures have started.
  const films: ((picture: Uint8Array) => void)[] = [];
  vi.spyOn(desktop.capture, 'screen').mockImplementation(() => new Promise((resolve) => films.push(resolve)));
  const page = await sendReady();
  page.send(IpcChannel.ANNOTATE_SCREEN_CAPTURE_START);
  await vi.waitFor(() => expect(films).toHaveLength(1));
  page.send(IpcChannel.ANNOTATE_SCREEN_CAPTURE_START);
  // The first picture arrives after the second request was sent. It must lead to a second capture
  // and not to a finished message; only the second picture may be delivered.
  films[0]!(new Uint8Array(1));
  await vi.waitFor(() => expect(films).toHaveLength(2));
  expect(heard()).not.toContain('annotate-screen-capture-finished');
  films[1]!(new Uint8Array(1));
  await vi.waitFor(() => expect(heard()).toContain('annotate-screen-capture-finished'));
});

test('after a session expires, the suite waits until the teacher has closed her drawing', async () => {
  layer.show();
  const page = await sendReady();
  await vi.waitFor(() => expect(layer.window?.isVisible()).toBe(true));
  const closed = vi.fn();
  layer.whenClosed().then(closed);
  // Shrinking the drawing to the mini bar doesn't count as closing it, so the session's end must
  // go on waiting.
  page.send(IpcChannel.OPEN_ANNOTATE_MINI_BAR, { eyePosX: 1, eyePosY: 1, theme: 'dark' });
  // A short real wait gives a promise that was resolved too early the time to call the spy.
  await new Promise((resolve) => setTimeout(resolve, 10));
  expect(closed).not.toHaveBeenCalled();
  layer.closeMiniBar();
  page.send(IpcChannel.CLOSE_ANNOTATE);
  await vi.waitFor(() => expect(closed).toHaveBeenCalled());
});

// The layer was never shown, so the callback has to run synchronously, within the call itself.
test('without a drawing, the suite quits at once', () => {
  const quit = vi.fn();
  layer.askToQuit(quit);
  expect(quit).toHaveBeenCalledTimes(1);
});

const MINUTE = 60_000;

// Each row is a script of steps: a number advances the clock by that many milliseconds, the words
// are calls or page messages. The expected count covers all quits of a row, as they share one
// callback. In the last row the first quit waits through a minute because the page answered
// "deciding"; the second gets no answer for 5000 ms, and then both continue, which makes 2. In the
// row with a cancelled quit, the first is dropped by "drawing", so closing gives 1 and not 2.
test.each<[string, steps: readonly ('quit' | AnnotateActivity | 'close' | 'hide' | number)[], quits: number]>([
  ['continues when the teacher has discarded her drawing, however late', ['quit', 'deciding', MINUTE, 'close'], 1],
  ['continues if there is no drawing', ['quit', 'close', MINUTE], 1],
  [
    'continues when a drawing behind the mini bar was restored and discarded',
    ['quit', 'drawing', 'deciding', 'close'],
    1,
  ],
  [
    'is cancelled if the teacher keeps her drawing, even if she closes Annotate later',
    ['quit', 'deciding', 'drawing', MINUTE, 'close'],
    0,
  ],
  ['can be repeated after it was cancelled', ['quit', 'deciding', 'drawing', 'quit', 'deciding', 'close'], 1],
  ['is cancelled if Annotate is hidden before she decides', ['quit', 'deciding', 'hide', MINUTE, 'close'], 0],
  ['continues if the page doesn’t respond', ['quit', 4999, 1], 1],
  ['that is repeated still waits for her decision', ['quit', 'deciding', 'quit', 'deciding', MINUTE], 0],
  ['that is repeated continues if the page no longer responds', ['quit', 'deciding', MINUTE, 'quit', 5000], 2],
])('a quit %s', async (_, steps, quits) => {
  vi.spyOn(console, 'warn').mockReturnValue();
  layer.show();
  const page = await sendReady();
  await vi.waitFor(() => expect(layer.window?.isVisible()).toBe(true));
  // The clock is faked only once the layer is visible, so the steps begin with no time elapsed.
  vi.useFakeTimers();
  // The page still runs scripts but reports nothing by itself, so only the steps of the row tell
  // the layer about a decision.
  keepBusy(0);
  const quit = vi.fn();
  for (const step of steps) {
    // The asynchronous variant also lets promise callbacks run between the timers, which the
    // layer's waiting depends on.
    if (typeof step === 'number') await vi.advanceTimersByTimeAsync(step);
    else if (step === 'quit') layer.askToQuit(quit);
    else if (step === 'hide') layer.hide();
    else if (step === 'close') page.send(IpcChannel.CLOSE_ANNOTATE);
    else page.send(IpcChannel.ON_ANNOTATE_STATE_CHANGE, step);
  }
  expect(quit).toHaveBeenCalledTimes(quits);
});

test('quitting twice still waits for a drawing that is being restored from the mini bar', async () => {
  layer.show();
  const page = await sendReady();
  await vi.waitFor(() => expect(layer.window?.isVisible()).toBe(true));
  page.send(IpcChannel.OPEN_ANNOTATE_MINI_BAR, { eyePosX: 1, eyePosY: 1, theme: 'dark' });
  const quit = vi.fn();
  // Counting here separates the messages caused by the quits from those of the opening.
  const before = heard().length;
  layer.askToQuit(quit);
  layer.askToQuit(quit);
  await vi.waitFor(() => expect(heard()).toContain(IpcChannel.CLOSE_ANNOTATE));
  expect(quit).not.toHaveBeenCalled();
  // Both quits ask the page to open the drawing again, but it is shown once and asked to close
  // once.
  const asked = ['open-annotate', 'open-annotate', 'show-annotate-drawings', 'close-annotate'];
  expect(heard().slice(before)).toEqual(asked);
  // The mini bar's window must be gone, leaving the layer's as the only one.
  expect(desktop.windows.all()).toEqual([layer.window]);
});

test('if the system closes the window, the teacher is still asked about her drawing until she decides', async () => {
  layer.show();
  const page = await sendReady();
  const isShown = () => vi.waitFor(() => expect(layer.window?.isVisible()).toBe(true));
  await isShown();
  page.send(IpcChannel.ON_ANNOTATE_STATE_CHANGE, 'drawing', true);
  // Closing hides the window but keeps it: the next line expects false and not undefined, and the
  // same window can be shown again.
  layer.window!.close();
  expect(layer.window?.isVisible()).toBe(false);
  // Three kinds of waiting run side by side: a quit that can be cancelled, and a sign-out and a
  // session's end that can't.
  const [quit, signOut, sessionEnd] = [vi.fn(), vi.fn(), vi.fn()];
  layer.askToQuit(quit);
  layer.askToClose().then(signOut);
  layer.whenClosed().then(sessionEnd);
  await isShown();
  // The teacher can change her mind about quitting, but not about a sign-out.
  layer.window!.close();
  await isShown();
  // The second close cancelled the quit, but the other two must neither be dropped nor continue
  // before the page reports that the drawing is closed.
  expect([signOut, sessionEnd].map(({ mock }) => mock.calls.length)).toEqual([0, 0]);
  page.send(IpcChannel.CLOSE_ANNOTATE);
  await vi.waitFor(() => expect([signOut, sessionEnd].map(({ mock }) => mock.calls.length)).toEqual([1, 1]));
  // The quit stays cancelled even though the drawing was closed in the end.
  expect([quit.mock.calls.length, layer.window?.isVisible()]).toEqual([0, false]);
});

test('after a session expires, a drawing is shown again if the system closes its mini bar', async () => {
  layer.show();
  const page = await sendReady();
  const isShown = () => vi.waitFor(() => expect(layer.window?.isVisible()).toBe(true));
  await isShown();
  page.send(IpcChannel.ON_ANNOTATE_STATE_CHANGE, 'drawing', true);
  const sessionEnd = vi.fn();
  layer.whenClosed().then(sessionEnd);
  page.send(IpcChannel.OPEN_ANNOTATE_MINI_BAR, { eyePosX: 1, eyePosY: 1, theme: 'dark' });
  // The mini bar opens asynchronously and isn't exposed by the layer, so it is found as the one
  // window that isn't the layer's.
  const miniBar = await vi.waitUntil(() => desktop.windows.all().find((window) => window !== layer.window));
  miniBar.close();
  await isShown();
  expect(sessionEnd).not.toHaveBeenCalled();
  page.send(IpcChannel.CLOSE_ANNOTATE);
  await vi.waitFor(() => expect(sessionEnd).toHaveBeenCalled());
});

test('a sign-out continues if the page doesn’t respond', async () => {
  vi.spyOn(console, 'warn').mockReturnValue();
  layer.show();
  await sendReady();
  await vi.waitFor(() => expect(layer.window?.isVisible()).toBe(true));
  vi.useFakeTimers();
  keepBusy(0);
  const closed = vi.fn();
  layer.askToClose().then(closed);
  // Checks both sides of the limit: after 4999 ms the sign-out still waits, one millisecond later
  // it continues.
  await vi.advanceTimersByTimeAsync(4999);
  expect(closed).not.toHaveBeenCalled();
  await vi.advanceTimersByTimeAsync(1);
  expect(closed).toHaveBeenCalledTimes(1);
});

test.each([
  ['for 9 seconds still asks about the drawing', 9000, 0],
  ['for a minute doesn’t prevent it', 60_000, 1],
])('when the suite quits, a page that is busy %s', async (_, busy, quits) => {
  vi.spyOn(console, 'warn').mockReturnValue();
  layer.show();
  const page = await sendReady();
  await vi.waitFor(() => expect(layer.window?.isVisible()).toBe(true));
  vi.useFakeTimers();
  keepBusy(busy);
  const quit = vi.fn();
  layer.askToQuit(quit);
  // Goes one second past the busy period, for example to 10,000 ms for a page busy for 9000. A
  // quit that counted the limit from the request alone would already have continued at 5000.
  await vi.advanceTimersByTimeAsync(busy + 1000);
  // Only the page that recovers reports a decision in progress, which then holds the quit back for
  // the whole next minute.
  if (quits === 0) page.send(IpcChannel.ON_ANNOTATE_STATE_CHANGE, 'deciding', true);
  await vi.advanceTimersByTimeAsync(MINUTE);
  expect(quit).toHaveBeenCalledTimes(quits);
});

test.each([
  [
    { x: 300, y: 200.4 },
    { x: 355, y: 220 },
  ],
  [
    { x: 20, y: 0 },
    { x: 100, y: 20 },
  ],
  [
    { x: 990, y: 0 },
    { x: 938, y: 20 },
  ],
])('the mini bar covers the button that was pressed, and stays on the display', (eye, expected) => {
  // The display spans x from 100 to 1100 and starts at y 20. In the first row the button is at 100
  // + 300 = 400 on the screen and the bar starts 45 to its left, at 355; y is 20 + 200.4, rounded
  // to 220. In the second row 100 + 20 - 45 = 75 would lie off the display, so x becomes 100. In
  // the third row 1045 is too far right and becomes 938.
  expect(placeOverEye(eye, { x: 100, y: 20, width: 1000, height: 700 })).toEqual(expected);
});
