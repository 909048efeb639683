/*
 * Runs the window governance and the macOS workspace manager against a simulated desktop, so that
 * the rules for both systems can be checked on one machine. A test calls `open` first, which
 * installs the simulated shell and builds the governance for that platform. It then opens windows
 * of the suite or of other programs and reads the result from the desktop rather than from the
 * adapters. Time is simulated too: delayed work such as restoring the focus happens only when a
 * test advances the clock.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { installShell, type Platform, type ShellWindow, type WindowOptions } from '#platform/shell';
import { type BrowserShell, createTestShell } from '#platform/shell/browser';
import { createGovernance, MacWorkspaceManager, type WindowGovernance } from './index.ts';

/**
 * Both are replaced by `open`; a test that skipped it would work with what the previous test left
 * behind.
 */
let desktop: BrowserShell;
let governance: WindowGovernance;

beforeEach(() => {
  vi.useFakeTimers();
  vi.spyOn(console, 'log').mockReturnValue();
});
afterEach(() => {
  vi.useRealTimers();
  vi.restoreAllMocks();
});

/**
 * The shell has to be installed before the governance is created, because `createGovernance` reads
 * the platform from it to choose the adapter.
 */
function open(platform: Platform): void {
  desktop = createTestShell({ platform });
  installShell(desktop);
  governance = createGovernance();
}

/**
 * The window isn't registered, so no role or policy applies to it until a test calls `register`.
 */
function openWindow(options: WindowOptions = {}): ShellWindow {
  return desktop.windows.create(options);
}

// Each row gives the order of opening and then the expected stack from bottom to top. On Windows,
// `primary` is opened third and still ends on top, while `signin` ends at the bottom.
test.each([
  ['win32', ['guest', 'signin', 'primary', 'annotate'], ['signin', 'guest', 'annotate', 'primary']],
  ['darwin', ['annotate', 'signin', 'primary', 'overlay'], ['signin', 'overlay', 'annotate', 'primary']],
] as const)('on %s, the roles of windows decide their stacking order', (platform, opened, stack) => {
  open(platform);
  // All windows cover the same area, so the point (50, 50) lies in each of them and the lookup
  // finds whichever is on top.
  const place = { x: 0, y: 0, width: 100, height: 100 };
  const windows = opened.map((role) => {
    const window = openWindow({ title: role, bounds: place });
    governance.register(window, role);
    return window;
  });
  const seen: string[] = [];
  // Hiding the top window uncovers the next one. Each title is put in front of those found
  // earlier, so the first one found, `primary`, ends up last in the list.
  for (const _ of windows) {
    const top = desktop.windows.at({ x: 50, y: 50 })!;
    seen.unshift(top.traits().title);
    top.hide();
  }
  expect(seen).toEqual(stack);
});

test('a window that registers again gets its new role, and a closed one is removed', () => {
  open('win32');
  const window = openWindow();
  governance.register(window, 'overlay');
  expect(governance.getFocusReturnPolicy(window)).toBe('external');
  governance.register(window, 'auxiliary');
  expect(governance.isFocusReturnEligible(window)).toBe(true);
  expect(window.traits().level.name).toBe('normal');
  window.destroy();
  expect(governance.getRegistry().size).toBe(0);
  // Registering a destroyed window must leave no entry, so the lookup below finds no policy.
  governance.register(window, 'guest');
  expect(governance.getFocusReturnPolicy(window)).toBeUndefined();
});

test('a change of Spaces is reported only once, and only for two seconds', () => {
  open('darwin');
  governance.markSpaceChanging();
  // Consuming the mark clears it: the first call returns true and the second false.
  expect([governance.consumeSpaceChanging(), governance.consumeSpaceChanging()]).toEqual([true, false]);
  governance.markSpaceChanging();
  vi.advanceTimersByTime(2000);
  expect(governance.consumeSpaceChanging()).toBe(false);
});

test('a focus suppression keeps its timeout when another one without a timeout follows', () => {
  open('win32');
  governance.setShouldSuppressFocus(true, { timeout: 500 });
  // This call must not cancel the timer of the first one: the flag is still set after 499 ms and
  // cleared at 500 ms.
  governance.setShouldSuppressFocus(true);
  vi.advanceTimersByTime(499);
  expect(governance.getTransientFlags().shouldSuppressFocus).toBe(true);
  vi.advanceTimersByTime(1);
  expect(governance.getTransientFlags().shouldSuppressFocus).toBe(false);
});

test('the state names the menu or the sign-in window if it has the focus', () => {
  open('win32');
  const signin = openWindow();
  const widget = openWindow();
  governance.register(signin, 'signin');
  governance.register(widget, 'overlay');
  const seen: unknown[] = [];
  governance.onStateChange(({ foregroundWindow, isMenuOpen }) => seen.push([foregroundWindow, isMenuOpen]));
  governance.transition('idle');
  // A change of focus reports nothing by itself. It shows up in the next transition, which is why
  // `seen` has two entries and not three.
  signin.focus();
  governance.transition('menuOpen');
  expect(seen).toEqual([
    ['none', false],
    ['signin', true],
  ]);
});

test('macOS: the menu activates the suite when it is opened from the tray, but not from the dock', () => {
  open('darwin');
  // The menu starts hidden, so the first call below goes through the branch that shows it. As a
  // panel, it can have the focus while another application is active.
  const menu = openWindow({ type: 'panel', show: false });
  governance.register(menu, 'primary');
  desktop.simulate.openOther({ title: 'Lesson' });
  const before = vi.fn(() => expect(menu.isVisible()).toBe(false));
  governance.adapter.ensurePrimaryMenuForeground(menu, { beforeShowWithoutActivation: before });
  expect(before).toHaveBeenCalledOnce();
  expect([menu.isFocused(), desktop.application.isActive()]).toEqual([true, true]);

  desktop.simulate.openOther({ title: 'Lesson' });
  // The menu is visible by now, so this call only raises and focuses it. The suite stays inactive,
  // hence the expected `[true, false]`.
  governance.adapter.ensurePrimaryMenuForeground(menu, { preserveFocusedDockPanel: true });
  expect([menu.isFocused(), desktop.application.isActive()]).toEqual([true, false]);
});

test('macOS: when the suite is deactivated, the previous application comes to the front', () => {
  open('darwin');
  const other = desktop.simulate.openOther({ title: 'Lesson' });
  openWindow();
  governance.adapter.deactivateApp();
  // The adapter defers the deactivation with a timer of 0 ms, so the suite is still active until
  // the clock is advanced.
  expect(desktop.application.isActive()).toBe(true);
  vi.advanceTimersByTime(0);
  expect(desktop.desktop.foreground()?.handle).toBe(other.handle);
});

test.each(['win32', 'darwin'] as const)('the icon in the taskbar or dock can be hidden on %s', (platform) => {
  open(platform);
  const window = openWindow();
  // Each system has its own indicator: the dock on macOS and `skipTaskbar` on Windows. Reading
  // both also shows that the adapter leaves the other one alone.
  const shown = () => [desktop.application.dockVisible(), window.traits().skipTaskbar];
  governance.adapter.hideAppIndicator(window);
  expect(shown()).toEqual(platform === 'darwin' ? [false, false] : [undefined, true]);
  governance.adapter.showAppIndicator(window);
  expect(shown()).toEqual(platform === 'darwin' ? [true, false] : [undefined, false]);
});

test('Windows: the focus returns to another application, but not to the taskbar or a closed window', () => {
  open('win32');
  const { adapter } = governance;
  const own = openWindow();
  const lesson = desktop.simulate.openOther({ title: 'Lesson' });
  const captured = adapter.captureExternalForeground?.();
  expect(captured).toBe(lesson.handle);
  own.focus();
  // The adapter restores the focus in a timer, so the clock has to move before the foreground is
  // read.
  const restore = (handle: number | undefined) => {
    adapter.restoreExternalForeground?.(handle);
    vi.advanceTimersByTime(0);
    return desktop.desktop.foreground()?.handle;
  };
  expect(restore(captured)).toBe(lesson.handle);

  // This class is on the list of system windows, so nothing is captured although the taskbar is in
  // front.
  const taskbar = desktop.simulate.openOther({ title: '', className: 'Shell_TrayWnd' });
  expect(adapter.captureExternalForeground?.()).toBeUndefined();
  desktop.simulate.closeOther(taskbar.handle);

  desktop.simulate.closeOther(lesson.handle);
  const other = desktop.simulate.openOther({ title: 'Another' });
  // Neither the handle of a closed window nor one of the suite's own is brought forward, so
  // `Another` keeps the foreground both times.
  expect([restore(captured), restore(own.handle)]).toEqual([other.handle, other.handle]);
});

test('Windows: a window returns to the front after 150 ms, unless it was minimized or closed by then', async () => {
  open('win32');
  // Another window of the suite, which could come forward in its place.
  openWindow();
  const menu = openWindow();
  const other = desktop.simulate.openOther({ title: 'Lesson' });
  const recover = async () => {
    const done = governance.adapter.recoverForeground?.(menu);
    await vi.advanceTimersByTimeAsync(149);
    expect(desktop.desktop.foreground()?.handle).toBe(other.handle);
    // The promise is wrapped in an object because an async function that returned it directly
    // would wait for it. The caller would then hang, since the last millisecond passes only after
    // `recover` has returned.
    return { done };
  };
  const { done } = await recover();
  await vi.advanceTimersByTimeAsync(1);
  await done;
  expect(menu.isFocused()).toBe(true);
  // Both actions fall in the last millisecond of the wait, so they test the check that follows it
  // and not the one before. Destroying comes last because it can't be undone.
  for (const leave of [() => menu.minimize(), () => menu.destroy()]) {
    desktop.desktop.bringForward(other.handle);
    const { done } = await recover();
    leave();
    await vi.advanceTimersByTimeAsync(1);
    await done;
    expect(desktop.desktop.foreground()?.handle).toBe(other.handle);
  }
});

test('macOS: a new front application is reported with its process id, but a new front window isn’t', () => {
  open('darwin');
  // An instance registers its observers only once. A new one makes sure that this test's callback
  // is registered, on this test's desktop.
  const manager = new MacWorkspaceManager();
  const seen: (number | undefined)[] = [];
  expect(
    manager.observeFrontmostApplicationChanges(
      (processId) => seen.push(processId),
      () => {},
    ),
  ).toBe(true);
  const lesson = desktop.simulate.openOther({ title: 'Lesson' });
  vi.advanceTimersByTime(0);
  // The first window brings the suite to the front, which is reported as undefined. The second
  // belongs to the same process and is ignored, so `seen` gets one entry for both.
  openWindow();
  openWindow();
  vi.advanceTimersByTime(0);
  expect(seen).toEqual([lesson.processId, undefined]);
  expect(manager.activateApplicationProcess(lesson.processId, () => {})).toBe(true);
  expect(manager.getFrontmostExternalApplicationProcessId(() => {})).toBe(lesson.processId);
  expect(
    manager.activateApplicationProcess(process.pid, () => {}),
    'never the suite itself',
  ).toBe(false);
});

test('macOS: the suite can override the green button, and show a window over full-screen applications', () => {
  open('darwin');
  const manager = new MacWorkspaceManager();
  const window = openWindow();
  const handler = vi.fn();
  const press = () => desktop.simulate.person({ type: 'button', id: window.id, button: 'zoom' });
  expect(manager.overrideGreenButtonWithCustomHandler(window, handler, () => {})).toBe(true);
  press();
  // The handler replaces the usual action of the button, so the window isn't maximized. After the
  // cleanup the opposite holds: the count stays at 1 and the window is maximized.
  expect([handler.mock.calls.length, window.isMaximized()]).toEqual([1, false]);
  manager.cleanupGreenButtonHandler(window.id);
  press();
  expect([handler.mock.calls.length, window.isMaximized()]).toEqual([1, true]);

  const behavior = () => manager.getWindowWorkspaceState(window, () => {})?.collectionBehavior;
  expect(behavior()).toBe(128);
  manager.normalizeFullScreenAuxiliaryCollectionBehavior(window, () => {});
  // The mask goes from 128, the window can be in full screen itself, to 257 = 1 + 256: it joins
  // all Spaces and may appear over other applications in full screen.
  expect(behavior()).toBe(257);
});

test('on Windows, the workspace manager returns neutral values and does nothing', () => {
  open('win32');
  const manager = new MacWorkspaceManager();
  const other = desktop.simulate.openOther({ title: 'Lesson' });
  const window = openWindow();
  const none = () => {};
  // The neutral answer for the active Space is true, so a caller treats the window as being on the
  // current one.
  expect([
    manager.observeSpaceChanges(none, none),
    manager.activateApplicationProcess(other.processId, none),
    manager.deactivateApp(none),
    manager.overrideGreenButtonWithCustomHandler(window, none, none),
    manager.isWindowOnActiveSpace(window, none),
    manager.getCurrentSpaceId(none),
  ]).toEqual([false, false, false, false, true, undefined]);
  // The own window was opened last. It would have lost the focus if activating the other process
  // or deactivating the suite had had an effect.
  expect(window.isFocused()).toBe(true);
});
