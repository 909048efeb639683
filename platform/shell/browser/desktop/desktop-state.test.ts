/*
 * Runs whole scenarios against a test shell and checks focus, foreground, event order and bounds
 * after each step. The user's actions go through `simulate.person`, the program's through the
 * windows themselves, and both end in the same desktop state. Each test starts a desktop of its
 * own, so windows, ids and recorded events don't carry over.
 */
import { expect, test } from 'vitest';
import type { Platform, ShellWindow, WindowOptions } from '#platform/shell';
import { createTestShell } from '../test-shell.ts';

/**
 * Builds a shell with a short way to open windows. `heard` collects the events of all windows
 * opened through `open` in order of delivery, and `focused` gives a title, or undefined if no
 * suite window has the focus.
 */
function startDesktop(platform: Platform = 'win32', displays = [{ width: 1920, height: 1080 }]) {
  const shell = createTestShell({ platform, displays });
  const heard: string[] = [];
  const open = (title: string, options: WindowOptions = {}): ShellWindow => {
    const window = shell.windows.create({ title, ...options });
    for (const name of ['focus', 'blur', 'show', 'hide', 'minimize', 'restore', 'closed'] as const) {
      window.on(name, () => heard.push(`${title} ${name}`));
    }
    return window;
  };
  return { shell, open, heard, focused: () => shell.windows.focused()?.traits().title };
}

test('a hidden, minimized or closed window passes the focus to the next focusable window', () => {
  const { shell, open, focused } = startDesktop();
  const [first, second] = [open('first'), open('second')];
  // This overlay and the bar below are opened after `first`, so taking simply the topmost window
  // would pick one of them. `nextFocus` skips the overlay because clicks pass through it, and the
  // bar because it isn't focusable.
  open('overlay', { clicks: 'through', show: false }).showInactive();
  open('bar', { focusable: false });
  second.focus();
  second.hide();
  expect(focused()).toBe('first');
  second.show();
  second.minimize();
  expect(focused()).toBe('first');
  second.restore();
  expect(focused()).toBe('second');
  second.destroy();
  expect(focused()).toBe('first');
  first.destroy();
  expect(focused()).toBeUndefined();
  // On Windows, losing the last focus also clears the active process, so not even the wallpaper
  // counts as the foreground.
  expect(shell.desktop.foreground()).toBeUndefined();
});

test('a modal window gets the focus instead of its parent, and returns it when it closes', () => {
  const { shell, open, focused } = startDesktop();
  const parent = open('parent');
  const other = open('other');
  const dialog = open('dialog', { parent, modal: true });
  // Puts `other` above `parent`. When the dialog closes, `nextFocus` looks for its parent before
  // it considers the stacking order, so `other` doesn't win by being higher.
  other.focus();
  shell.simulate.person({ type: 'press-window', id: parent.id });
  expect(focused()).toBe('dialog');
  dialog.close();
  expect(focused()).toBe('parent');
});

test('a disabled window stays visible, but neither a press nor the taskbar leads into it', () => {
  const { shell, open, focused } = startDesktop();
  const question = open('question');
  const board = open('board');
  const timer = open('timer');
  timer.minimize();
  // Minimizing `timer` has passed the focus to `board`. Disabling `board` moves it on to
  // `question`, the only window left that can take it.
  for (const window of [board, timer]) window.change({ enabled: false });
  expect([focused(), board.isVisible()]).toEqual(['question', true]);
  shell.simulate.person({ type: 'press-window', id: board.id });
  for (const { id } of [board, timer]) shell.simulate.person({ type: 'taskbar', id });
  // Being focusable doesn't outweigh being disabled. Had `board` accepted the focus here, it would
  // keep it after `question` hides, and the result below would be 'board' instead of undefined.
  board.change({ focusable: true });
  board.focus();
  question.hide();
  expect([focused(), timer.isMinimized()]).toEqual([undefined, true]);
  board.change({ enabled: true });
  board.focus();
  expect(focused()).toBe('board');
});

test('window events arrive in order, even if a listener makes another change', () => {
  const { open, heard, focused } = startDesktop();
  const first = open('first');
  const second = open('second', { show: false });
  // State changes at once, while events wait in a queue. `second` therefore has the focus already
  // when its show event arrives, although its focus event is still waiting. Hiding it here adds
  // three more events behind those in the queue.
  second.once('show', () => {
    expect(focused()).toBe('second');
    second.hide();
    expect(second.isVisible()).toBe(false);
  });
  // Drops what opening the windows recorded, so that the list below starts with `show`.
  heard.length = 0;
  second.show();
  expect(heard).toEqual(['second show', 'first blur', 'second focus', 'second hide', 'second blur', 'first focus']);
  expect(first.isFocused()).toBe(true);
});

test("on Windows other applications' windows take the foreground and get it back", () => {
  const { shell, open, focused } = startDesktop();
  const seen: (string | undefined)[] = [];
  shell.desktop.on('foreground-changed', (window) => seen.push(window?.title));
  const other = shell.simulate.openOther({ title: 'Lessons' });
  // The high level affects stacking only: further down, `bringForward` still takes the focus from
  // this menu for a window of normal level.
  const menu = open('menu', { level: { name: 'screen-saver', relative: 500 } });
  expect(focused()).toBe('menu');
  menu.hide();
  expect(shell.desktop.foreground()).toMatchObject({ title: 'Lessons', own: false });
  menu.show();
  expect(shell.desktop.bringForward(other.handle)).toBe(true);
  expect(menu.isFocused()).toBe(false);
  // One entry for each real change: opening Lessons, opening, hiding and showing the menu, then
  // bringing Lessons forward. Repeated reports of the same handle and process are suppressed.
  expect(seen).toEqual(['Lessons', 'menu', 'Lessons', 'menu', 'Lessons']);
  shell.simulate.closeOther(other.handle);
  expect(shell.desktop.window(other.handle)).toBeUndefined();
  expect(shell.desktop.bringForward(other.handle)).toBe(false);
  expect(focused()).toBe('menu');
});

test('on macOS a panel takes the keyboard while the other application stays in front', () => {
  const { shell, open } = startDesktop('darwin');
  const other = shell.simulate.openOther({ title: 'Lessons' });
  const panel = open('panel', { type: 'panel' });
  expect(panel.isFocused()).toBe(true);
  // Focusing a panel on macOS leaves the active process alone. `foreground` then finds that the
  // focused window isn't in the active application and returns that application's topmost window
  // that isn't a panel.
  expect(shell.desktop.foreground()?.processId).toBe(other.processId);
  // Without `steal`, the request leaves the other application active.
  shell.application.focus();
  expect(shell.application.isActive()).toBe(false);
  shell.application.focus({ steal: true });
  expect(shell.application.isActive()).toBe(true);
  expect(shell.desktop.deactivateSuite()).toBe(true);
  expect(shell.desktop.foreground()?.title).toBe('Lessons');
  // On macOS, activating succeeds even if no window can take the focus, as an application can be
  // active without one.
  expect(shell.desktop.activateProcess(shell.desktop.suiteProcessId)).toBe(true);
});

test('a press on the wallpaper removes the focus, and hiding the application hides its windows', () => {
  const { shell, open } = startDesktop('darwin');
  const window = open('window');
  shell.simulate.person({ type: 'press-desktop' });
  expect(window.isFocused()).toBe(false);
  // The press makes the wallpaper's process the active one, which is how `foreground` tells this
  // case from having no focus at all.
  expect(shell.desktop.foreground()).toMatchObject({ own: false, className: 'Finder' });
  shell.application.hide();
  expect([window.isVisible(), shell.application.isHidden()]).toEqual([false, true]);
  // Showing the windows has to come before choosing one to focus, because a hidden window can't
  // take the focus.
  shell.application.focus({ steal: true });
  expect([window.isVisible(), window.isFocused()]).toEqual([true, true]);
});

test('a window that leaves full screen is as it was before, maximized or not', () => {
  const { shell, open } = startDesktop();
  const window = open('board', { bounds: { x: 10, y: 10, width: 400, height: 300 } });
  const { bounds, workArea } = shell.displays.primary();
  // Goes into full screen and back, and returns the state found afterwards. Full screen covers the
  // display's whole bounds, whereas a maximized window fills only the work area.
  const there = () => {
    window.setFullScreen(true);
    expect(window.bounds()).toEqual(bounds);
    window.setFullScreen(false);
    return [window.isMaximized(), window.bounds()];
  };
  expect(there()).toEqual([false, { x: 10, y: 10, width: 400, height: 300 }]);
  window.maximize();
  expect(there()).toEqual([true, workArea]);
  // The bounds from before maximizing must outlast the trip through full screen as well.
  window.unmaximize();
  expect(window.bounds()).toEqual({ x: 10, y: 10, width: 400, height: 300 });
});

test('after a display change, maximized windows fit again and windows outside all displays move back', () => {
  const { shell, open } = startDesktop('win32', [
    { width: 1920, height: 1080 },
    { width: 1280, height: 720 },
  ]);
  const events: string[] = [];
  shell.displays.on('removed', ({ id }) => events.push(`removed ${id}`));
  shell.displays.on('metrics-changed', ({ id }, changed) => events.push(`${id} ${changed}`));
  // The second display begins at x = 1920, so this window lies wholly on it.
  const lost = open('lost', { bounds: { x: 2000, y: 100, width: 400, height: 300 } });
  const full = open('full', { bounds: { x: 10, y: 10, width: 400, height: 300 } });
  full.maximize();
  expect(full.bounds()).toEqual(shell.displays.primary().workArea);
  // With only 1920 pixels left, the window moves to the nearest place where it fits: 1920 - 400 =
  // 1520. After the resize to 1000 it is outside again and goes to 1000 - 400 = 600.
  shell.simulate.person({ type: 'displays', change: { kind: 'remove', id: 2 } });
  expect(lost.bounds()).toEqual({ x: 1520, y: 100, width: 400, height: 300 });
  shell.simulate.person({ type: 'displays', change: { kind: 'resize', id: 1, size: { width: 1000, height: 700 } } });
  expect(full.bounds()).toEqual(shell.displays.primary().workArea);
  expect(lost.bounds()).toEqual({ x: 600, y: 100, width: 400, height: 300 });
  full.unmaximize();
  expect(full.bounds()).toEqual({ x: 10, y: 10, width: 400, height: 300 });
  // Display 1 keeps its place when display 2 goes, so the removal reports no metrics for it. The
  // resize changes two metrics, which the template string joins with a comma.
  expect(events).toEqual(['removed 2', '1 bounds,workArea']);
});

test('a window dragged to a display that is removed meanwhile moves back at the end of the drag', () => {
  const { shell, open } = startDesktop('win32', [
    { width: 1920, height: 1080 },
    { width: 1280, height: 720 },
  ]);
  const window = open('window', { bounds: { x: 100, y: 100, width: 400, height: 300 } });
  // Moves only horizontally. `done` false means that the user still holds the window.
  const drag = (x: number, done: boolean) =>
    shell.simulate.person({ type: 'move', id: window.id, bounds: { ...window.bounds(), x }, done });
  drag(2000, false);
  shell.simulate.person({ type: 'displays', change: { kind: 'remove', id: 2 } });
  drag(2100, true);
  expect(window.bounds()).toEqual({ x: 1520, y: 100, width: 400, height: 300 });
  // From 1800 to 2200 the window sticks out on the right, but 120 pixels still overlap the
  // display, so it stays where it was dropped.
  drag(1800, true);
  expect(window.bounds().x).toBe(1800);
});

test('a manual resize keeps the aspect ratio and the opposite edge, and can be prevented', () => {
  const { shell, open } = startDesktop();
  const window = open('window', { frame: false, bounds: { x: 100, y: 100, width: 400, height: 200 }, aspectRatio: 2 });
  const drag = (x: number, width: number) =>
    shell.simulate.person({
      type: 'resize',
      id: window.id,
      bounds: { x, y: 100, width, height: 200 },
      edge: 'left',
      done: true,
    });
  // The left edge leads with the width, so the wanted height of 200 gives way to 500 / 2 = 250.
  // The right edge stays at 500, which puts x at 0.
  drag(0, 500);
  expect(window.bounds()).toEqual({ x: 0, y: 100, width: 500, height: 250 });
  window.on('will-resize', (event) => event.prevent());
  // Without the prevention this would give x = 200, width 300 and height 150.
  drag(200, 300);
  expect(window.bounds()).toEqual({ x: 0, y: 100, width: 500, height: 250 });
});

test('a window can be centred from any position', () => {
  const window = createTestShell().windows.create({ bounds: { x: 7, y: 9, width: 920, height: 432 } });
  window.center();
  // The window's middle comes to (960, 516), the centre of an area of 1920 by 1032.
  expect(window.bounds()).toEqual({ x: 500, y: 300, width: 920, height: 432 });
});
