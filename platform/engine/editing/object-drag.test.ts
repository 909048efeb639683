import { beforeAll, expect, test, vi } from 'vitest';
import { instrumentIn } from '../kinds/instrument.ts';
import type { Kind } from '../kinds/kind.ts';
import { picture } from '../kinds/picture.ts';
import { runWithoutScreen } from '../no-screen.fixture.ts';
import { objectsOf, openProject, putObject } from '../project.fixture.ts';
import type { Project } from '../project.ts';
import type { InstrumentRecord, PictureRecord } from '../records/index.ts';
import { move, scale, scaleOf } from '../transform.ts';
import { MeasurementSystem } from '../vocabulary.ts';
import { cutOut } from './cutting.ts';
import { TransformKind } from './object-drag.ts';

const kinds = [picture, instrumentIn(() => MeasurementSystem.Metric)] as Kind[];

beforeAll(() => {
  runWithoutScreen();
  vi.stubGlobal('navigator', { language: 'de' });
});

/** A board with a picture of 200 × 100 units. */
function openWithPicture(values: Partial<PictureRecord> = {}): Project {
  const project = openProject(kinds);
  putObject(project, 'map', 1, { kind: 'picture', width: 200, height: 100, ...values });
  return project;
}

const square = (left: number, top: number, size: number) => [
  { x: left, y: top },
  { x: left + size, y: top },
  { x: left + size, y: top + size },
  { x: left, y: top + size },
];

test('a group copied by dragging moves independently of the original', () => {
  const project = openProject(kinds);
  for (const id of ['pan', 'weight']) putObject(project, id, 1, { kind: 'picture', group: 'scales', dragsACopy: true });
  project.run([
    { type: 'put', record: { kind: 'group', id: 'scales', slide: project.slides.currentId, order: 0 } as never },
  ]);
  project.selection.select(['pan']);
  for (const way of [300, 600]) {
    project.selection.select(['pan']);
    expect(project.selection.ids.size).toBe(2);
    project.selection.transformBy(TransformKind.Move, move(way, 0));
    expect(project.selection.items.map(({ bounds }) => bounds.left)).toEqual([way, way]);
  }
  project.selection.transformBy(TransformKind.Move, move(0, 50));
  expect(project.scene.items.map(({ bounds }) => [bounds.left, bounds.top]).sort()).toEqual(
    [0, 0, 300, 300, 600, 600].map((left) => [left, left === 600 ? 50 : 0]),
  );
});

test('a cutout takes a label only by its letters, and the background only where nothing lies on it', () => {
  const label = { ...picture, kind: 'text', visibleBoxOf: () => ({ left: 0, top: 0, right: 60, bottom: 30 }) };
  const project = openProject([picture, label] as unknown as Kind[]);
  putObject(project, 'map', 1, { kind: 'picture', width: 200, height: 100, isBackground: true });
  putObject(project, 'label', 2, { kind: 'text', width: 200, height: 30 });
  const [piece = ''] = cutOut(project, square(100, 10, 30));
  expect(project.scene.item(piece)?.record.kind).toBe('picture');
  project.selection.select([piece]);
  expect(project.selection.transformBy(TransformKind.Move, move(0, 200))).toBe(true);
  expect(cutOut(project, square(-10, -10, 80))).toEqual(['label']);
});

test('a piece cut out of a locked picture can be moved, and shows the same part when enlarged', () => {
  const project = openWithPicture({ transformationLocked: true, scaleLocked: true });
  const [piece = ''] = cutOut(project, square(100, 20, 40));
  project.selection.select([piece]);
  const boundsOf = () => {
    const { left, top, right, bottom } = project.scene.item(piece)!.bounds;
    return [left, top, right, bottom].map(Math.round);
  };
  expect(project.selection.transformBy(TransformKind.Move, move(0, 200))).toBe(true);
  expect(boundsOf()).toEqual([100, 220, 140, 260]);
  project.selection.transformBy(TransformKind.Resize, scale(2, 2, { x: 100, y: 220 }));
  expect(boundsOf()).toEqual([100, 220, 180, 300]);
  project.history.undo();
  expect(boundsOf()).toEqual([100, 220, 140, 260]);
});

test.each([
  ['ruler', [2, 3], [1680, 96]],
  ['compass', [2, 3], [320, 320]],
  ['fullProtractor', [1, 2], [960, 960]],
  ['halfProtractor', [2, 1], [960, 504]],
] as const)('a resized %s still measures correctly', (instrument, [byX, byY], expected) => {
  const project = openProject(kinds);
  const sizes = { ruler: [840, 96], compass: [160, 320], fullProtractor: [480, 480], halfProtractor: [480, 264] };
  const [width, height] = sizes[instrument];
  putObject(project, 'tool', 1, { kind: 'instrument', instrument, width, height });
  project.selection.select(['tool']);
  project.selection.transformBy(TransformKind.Resize, scale(byX, byY));
  const { transform, ...size } = objectsOf(project)[0] as InstrumentRecord;
  expect([size.width, size.height]).toEqual(expected);
  expect(scaleOf(transform!)).toEqual({ x: 1, y: 1 });
});
