/*
 * Checks the placement functions with plain numbers, without windows or a hub. They cover the
 * usable area, the place of a new widget, the remembered place of a type's first widget, and the
 * arrangement after a display change. Most cases share a work area of 1280 by 800 and a default
 * size of 400 by 400.
 */
import { expect, test } from 'vitest';
import type { WidgetInstance } from '#hub';
import {
  computeRepositionTargets,
  computeWorkArea,
  resolveNewInstancePlacement,
  resolveRememberedGeometry,
} from '#hub/desktop';

const noInsets = { top: 0, bottom: 0, left: 0, right: 0 };
const defaultSize = { width: 400, height: 400 };
const workArea = computeWorkArea({ width: 1280, height: 800 }, noInsets, defaultSize);
/**
 * Only the fields given here are filled in. The last load time decides which sibling counts as the
 * latest.
 */
const dice = (x: number, y: number, lastLoad = 0) =>
  ({ position: { x, y }, size: { width: 520, height: 530 }, lastLoad }) as WidgetInstance;

test("the work area excludes the hub's insets, and is at least as large as a widget", () => {
  const insets = { top: 10, bottom: 20, left: 30, right: 40 };
  // The width is 1280 - 30 - 40 = 1210. The height would be 300 - 10 - 20 = 270 and is raised to
  // the widget's 400. The origin stays at 0, 0 despite the insets.
  expect(computeWorkArea({ width: 1280, height: 300 }, insets, defaultSize)).toEqual({
    x: 0,
    y: 0,
    width: 1210,
    height: 400,
  });
});

// Centred means (1280 - 400) / 2 = 440 and (800 - 400) / 2 = 200. Beside means 30 further right
// and down, so 200, 150 gives 230, 180. From 800 the right edge would be 830 + 520 = 1350, past
// 1280, so x becomes (1280 - 520) / 2 = 380 while y still shifts. The opener's width of 100 is
// kept, and the missing height comes from the sibling.
test.each([
  ['the first widget opens in the middle', [], undefined, { position: { x: 440, y: 200 } }],
  [
    'the next widget opens beside the last one',
    [dice(200, 150, 2), dice(1, 1, 1)],
    undefined,
    { position: { x: 230, y: 180 }, size: { width: 520, height: 530 } },
  ],
  [
    'a widget that would cross the right edge opens in the horizontal middle',
    [dice(800, 150)],
    undefined,
    { position: { x: 380, y: 180 }, size: { width: 520, height: 530 } },
  ],
  [
    "a widget opens beside its opener if the opener's position is given",
    [dice(200, 150)],
    { position: { x: 10, y: 20 }, size: { width: 100 } },
    { position: { x: 40, y: 50 }, size: { width: 100, height: 530 } },
  ],
])('%s', (_, siblingsOfType, externalWidgetMetadata, expected) => {
  const request = {
    widget: {},
    siblingsOfType,
    allWidgets: siblingsOfType,
    workArea,
    defaultSize,
    externalWidgetMetadata,
  };
  expect(resolveNewInstancePlacement(request)).toEqual(expected);
});

test('with the minimal-overlap mode, new widgets alternate between the columns', () => {
  const widget = { positionMode: 'minimal-overlap', maximumInstances: 2 };
  // Only the number of widgets varies, and their contents are mere fillers.
  const place = (count: number) =>
    resolveNewInstancePlacement({
      widget,
      siblingsOfType: [],
      allWidgets: Array(count).fill(0),
      workArea,
      defaultSize,
    });
  // Each column is 640 wide, so a widget of 400 is centred at 120 or at 640 + 120 = 760. The third
  // widget is back in the first column.
  expect([0, 1, 2].map((count) => place(count).position.x)).toEqual([120, 760, 120]);
  expect(place(0)).toEqual({ position: { x: 120, y: 170 }, size: defaultSize });
});

test('the first widget of a type opens at the remembered position, further ones at a computed position', () => {
  const widget = { position: { x: 200, y: 150 }, size: { width: 520, height: 530 } };
  const computed = { position: { x: 1, y: 1 } };
  const resolve = (firstOfType: boolean, positionMode?: string) =>
    resolveRememberedGeometry({ widget: { ...widget, positionMode }, firstOfType, computed, defaultSize });
  expect(resolve(true)).toEqual(widget);
  // The computed placement has no size, so the default size fills in. The remembered size isn't
  // used without the remembered position.
  expect(resolve(false)).toEqual({ ...computed, size: defaultSize });
  expect(resolve(true, 'minimal-overlap')).toEqual({ ...computed, size: defaultSize });
});

test('after a display change, widget windows are arranged by type and age', () => {
  const window = (instanceId: string, type: string, lastLoad: number) => ({
    instanceId,
    type,
    lastLoad,
    bounds: defaultSize,
  });
  const windows = [window('d-2', 'dice', 2), window('c-1', 'coin-counter', 9), window('d-1', 'dice', 1)];
  // Types come in alphabetical order and the older window first within a type, so c-1 leads
  // despite its late load. In this small area all three get the centred place: 100 + (500 - 400) /
  // 2 = 150 and (480 - 400) / 2 = 40.
  expect(computeRepositionTargets(windows, { x: 100, y: 0, width: 500, height: 480 })).toEqual([
    { instanceId: 'c-1', x: 150, y: 40 },
    { instanceId: 'd-1', x: 150, y: 40 },
    { instanceId: 'd-2', x: 150, y: 40 },
  ]);
  // With more room, the windows start at the centred 440 and each next one is 50 further right.
  expect(computeRepositionTargets(windows, { x: 0, y: 0, width: 1280, height: 800 }).map(({ x }) => x)).toEqual([
    440, 490, 540,
  ]);
  expect(computeRepositionTargets([], workArea)).toEqual([]);
});
