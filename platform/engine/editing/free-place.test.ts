import { beforeAll, expect, test, vi } from 'vitest';
import { picture } from '../kinds/picture.ts';
import { runWithoutScreen } from '../no-screen.fixture.ts';
import { openProject, putObject } from '../project.fixture.ts';
import type { ObjectRecord } from '../records/index.ts';
import { move } from '../transform.ts';
import { placeBeside } from './free-place.ts';

beforeAll(() => {
  runWithoutScreen();
  vi.stubGlobal('Path2D', class {});
});

const view = { width: 1000, height: 600 };

interface Adding {
  kinds: readonly ObjectRecord['kind'][];
  size: readonly [width: number, height: number];
  canvas?: typeof view;
  isInOrder?: boolean;
}

/** Adds objects in the middle of the view, one after the other. Returns their corners, and how far the view has moved. */
function add({ kinds, size: [width, height], canvas = view, isInOrder }: Adding) {
  const project = openProject([...new Set(kinds)].map((kind) => ({ ...picture, kind })) as never, {}, canvas);
  const wanted = move((canvas.width - width) / 2, (canvas.height - height) / 2);
  const places = kinds.map((kind, order) => {
    const transform = placeBeside(project, { kind, transform: wanted, width, height }, { isInOrder });
    putObject(project, String(order), order, { kind, width, height, transform });
    return transform.slice(4);
  });
  return { places, scrolled: project.board.view.y };
}

test('new objects are placed below each other, then beside, then above, while there is room in view', () => {
  expect(add({ kinds: Array(6).fill('picture'), size: [300, 180] }).places).toEqual([
    [350, 210],
    [350, 402],
    [662, 210],
    [662, 402],
    [350, 18],
    [38, 210],
  ]);
});

test('texts stay in reading order, and the view follows one that has no room in it', () => {
  expect(add({ kinds: Array(4).fill('text'), size: [400, 180], isInOrder: true })).toEqual({
    places: [
      [300, 210],
      [300, 402],
      [300, 594],
      [300, 786],
    ],
    scrolled: 384,
  });
});

test('an instrument lies on a text, but beside another instrument', () => {
  expect(add({ kinds: ['text', 'instrument', 'instrument'], size: [400, 100] }).places).toEqual([
    [300, 250],
    [324, 274],
    [300, 386],
  ]);
});

test('without free space in view, a text may cover a picture, but no text; anything else covers least', () => {
  const canvas = { width: 400, height: 100 };
  expect(add({ kinds: ['picture', 'text', 'text'], size: [400, 100], canvas })).toEqual({
    places: [
      [0, 0],
      [24, 24],
      [0, 136],
    ],
    scrolled: 136,
  });
  expect(add({ kinds: ['instrument', 'instrument'], size: [500, 350] })).toEqual({
    places: [
      [250, 125],
      [0, 0],
    ],
    scrolled: 0,
  });
});

test('a text that was erased completely takes up no space', () => {
  const project = openProject([picture, { ...picture, kind: 'text' }] as never, {}, { width: 400, height: 100 });
  const wipes = { one: { way: [0, 50, 400, 50], radius: 100 } };
  putObject(project, 'figure', 1, { kind: 'picture', width: 400, height: 100 });
  putObject(project, 'erased', 2, { kind: 'text', width: 400, height: 100, wipes });
  const transform = move(20, 10);
  expect(placeBeside(project, { kind: 'text', transform, width: 300, height: 50 })).toEqual(transform);
});

test('a new equation is placed above a shape that leaves no room below it or beside it', () => {
  const project = openProject([picture] as never, {}, view);
  putObject(project, 'figure', 1, { kind: 'picture', width: 1000, height: 300, transform: [1, 0, 0, 1, 0, 250] });
  const equation = { kind: 'equation', transform: move(0, 275), width: 50, height: 50 };
  expect(placeBeside(project, equation)[5] + 50).toBeLessThan(250);
});
