/*
 * Checks that a presenter command ends in the right call on the hub, and how the widget catalog is
 * sorted. A recording proxy stands in for the hub, so no real widgets or windows are needed. One
 * set of arguments, with a value for every field, goes to each command, and the recorded call
 * shows which of them the command has passed on.
 */
import { expect, test } from 'vitest';
import { presenterCommands, reorderPresenterCatalog, type WidgetHub } from '#hub';

/** Returns an object that records each call, with the path to the operation. */
function recorder(calls: unknown[], path: string[] = []): unknown {
  // The target is a function because a proxy can only be called if its target can.
  return new Proxy(() => {}, {
    // If `then` were a recorder too, awaiting the proxy would treat it as a promise and call it.
    get: (_, name) => (name === 'then' ? undefined : recorder(calls, [...path, String(name)])),
    apply: (_, __, args) => {
      calls.push([path.join('.'), ...args]);
      // The command reads `instanceId` from this result, so here undefined would make it throw.
      return path.at(-1) === 'addOfType' ? { instanceId: 'dice-1' } : undefined;
    },
  });
}

const sent = {
  instanceId: 'a',
  ...{ x: 1, y: 2, width: 3, height: 4, animate: true, boundaryMargin: 5 },
  ...{ side: 'left', snapDistance: 6, alwaysOnTop: true, level: 'floating', relativeLevel: 7 },
  ...{ opacity: 0.5, fullscreen: true, title: 'T', icon: 'I', error: 'E', show: false },
  ...{ type: 'dice', options: { tags: 1 }, excludeTypes: ['dice'], profile: 'p', name: 'N' },
};

test.each<[string, ...unknown[]]>([
  ['widgets.addOfType', 'dice', { tags: 1 }],
  ['widgets.remove', 'a'],
  ['widgets.removeAll', ['dice']],
  ['widgets.onWindowLoaded', 'a'],
  ['widgets.onWindowReload', 'a'],
  ['switchProfile', { profile: 'p', name: 'N' }],
  ['persistence.clearProfile', 'p'],
  ['windows.move', 'a', { x: 1, y: 2, boundaryMargin: 5, animate: true }],
  ['windows.resize', 'a', { width: 3, height: 4, x: 1, y: 2, animate: true }],
  ['windows.moveToTop', 'a'],
  ['windows.focus', 'a'],
  ['windows.minimize', 'a'],
  ['windows.maximize', 'a'],
  ['windows.restore', 'a'],
  ['windows.dock', 'a', { side: 'left', width: 3, height: 4, snapDistance: 6 }],
  ['windows.undock', 'a'],
  ['windows.setAlwaysOnTop', 'a', { alwaysOnTop: true, level: 'floating', relativeLevel: 7 }],
  ['windows.hide', 'a'],
  ['windows.show', 'a'],
  ['windows.setOpacity', 'a', 0.5],
  ['windows.setFullscreen', 'a', true],
  ['windows.setTitle', 'a', 'T'],
  ['windows.setIcon', 'a', 'I'],
  ['windows.setError', 'a', 'E'],
  ['windows.showSplash', 'a', false],
])('the command presenter.%s calls the same operation of the hub', async (operation, ...args) => {
  const calls: unknown[] = [];
  // For a name that isn't in the table nothing runs, and the comparison below fails on the empty
  // list.
  await presenterCommands[`presenter.${operation}`]?.run(recorder(calls) as WidgetHub, sent);
  expect(calls).toEqual([[operation, ...args]]);
});

// A name given twice counts once, at its first place. Types that aren't named follow in the
// catalog's order, so an empty list changes nothing.
test.each([
  [['dice', 'dice', 'coins'], 'dice coins spotlight'],
  [[], 'coins dice spotlight'],
])('the catalog ordered by %o is %s', (names, expected) => {
  const catalog = ['coins', 'dice', 'spotlight'].map((type) => ({ type, name: type, entry: '', icon: '' }));
  expect(
    reorderPresenterCatalog(catalog, names)
      .map(({ type }) => type)
      .join(' '),
  ).toBe(expected);
});
