import { beforeEach, expect, test, vi } from 'vitest';
import { IpcChannel } from '#bridge';
import { installShell } from '#platform/shell';
import { type BrowserShell, createTestShell } from '#platform/shell/browser';
import type { WindowManager } from '../windows/index.ts';
import { createGovernance } from '../windows/index.ts';
import { SuiteMembers } from '../windows/suite-members.ts';
import { AnnotateLayer } from './annotate-layer.ts';
import { placeOverEye } from './annotate-mini-bar-window.ts';

let desktop: BrowserShell;
let layer: AnnotateLayer;

beforeEach(() => {
  process.env.DIST = '/suite/dist-deskhost';
  vi.spyOn(console, 'log').mockReturnValue();
  desktop = createTestShell();
  installShell(desktop);
  const menu = { annotate: undefined, handleAnnotateDismissed: () => {} };
  layer = new AnnotateLayer({
    governance: createGovernance(),
    members: new SuiteMembers(),
    menu,
  } as unknown as WindowManager);
});

/** The messages of the menu channel that Annotate's page has heard. */
const heard = () =>
  desktop.simulate
    .page(layer.window!.page)
    .heard.map(({ args: [text] }) => (JSON.parse(text as string) as { msg: string }).msg);

/** The page has loaded and listens. */
async function sendReady() {
  const { page } = layer.window!;
  if (page.isLoading() || !page.url())
    await new Promise<void>((resolve) => page.once('load-finished', () => resolve()));
  const simulated = desktop.simulate.page(page);
  simulated.send(IpcChannel.MESSAGE_INTERFACE_READY);
  return simulated;
}

test('the layer covers the screen only when its page can show a bar', async () => {
  layer.show();
  expect(layer.window?.isVisible()).toBe(false);
  await sendReady();
  await vi.waitFor(() => expect(layer.window?.isVisible()).toBe(true));
  const opening = ['on-menu-state-change', 'open-annotate', 'show-annotate-drawings'];
  expect(heard()).toEqual(opening);

  // The page has loaded anew and knows nothing of that.
  await sendReady();
  await vi.waitFor(() => expect(heard()).toEqual([...opening, ...opening]));
});

test('what is hidden before it could be shown stays hidden', async () => {
  layer.show();
  await sendReady();
  layer.hide();
  await new Promise((resolve) => setTimeout(resolve, 600));
  expect(layer.window?.isVisible()).toBe(false);
  expect(heard()).not.toContain('show-annotate-drawings');
});

test('without a picture of the screen the bar comes back', async () => {
  vi.spyOn(console, 'error').mockReturnValue();
  layer.prepare();
  vi.spyOn(desktop.capture, 'screen').mockRejectedValue(new Error('no screen'));
  const page = await sendReady();
  page.send(IpcChannel.ANNOTATE_SCREEN_CAPTURE_START);
  await vi.waitFor(() => expect(heard().slice(1)).toEqual(['open-annotate', 'show-annotate-drawings']));
});

test('a session that has run out waits for the teacher to close her drawing', async () => {
  layer.show();
  const page = await sendReady();
  await vi.waitFor(() => expect(layer.window?.isVisible()).toBe(true));
  const closed = vi.fn();
  layer.whenClosed().then(closed);
  page.send(IpcChannel.OPEN_ANNOTATE_MINI_BAR, { eyePosX: 1, eyePosY: 1, theme: 'dark' });
  await new Promise((resolve) => setTimeout(resolve, 10));
  expect(closed).not.toHaveBeenCalled();
  layer.closeMiniBar();
  page.send(IpcChannel.CLOSE_ANNOTATE);
  await vi.waitFor(() => expect(closed).toHaveBeenCalled());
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
  expect(placeOverEye(eye, { x: 100, y: 20, width: 1000, height: 700 })).toEqual(expected);
});
