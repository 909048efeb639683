import { beforeAll, expect, test, vi } from 'vitest';
import { picture } from '../kinds/picture.ts';
import { runWithoutScreen } from '../no-screen.fixture.ts';
import { openProject, putObject } from '../project.fixture.ts';
import type { ObjectRecord } from '../records/index.ts';
import { move, rotate } from '../transform.ts';
import { straighten } from './arrange.ts';
import { cutThrough } from './cutting.ts';
import { TransformKind } from './object-drag.ts';

beforeAll(() => {
  runWithoutScreen();
  vi.stubGlobal(
    'Path2D',
    class {
      moveTo() {}
      lineTo() {}
      closePath() {}
    },
  );
});

test('a rotated group is straightened as a whole', () => {
  const project = openProject([picture as never]);
  const { selection, slides, scene } = project;
  const group: ObjectRecord = { kind: 'group', id: 'cart', slide: slides.currentId, order: 0 };
  project.run([{ type: 'put', record: group }]);
  putObject(project, 'box', 1, { kind: 'picture', group: 'cart' });
  putObject(project, 'wheel', 2, { kind: 'picture', group: 'cart', transform: move(70, 40) });
  selection.select(['box']);
  selection.transformBy(TransformKind.Rotate, rotate(0.5, { x: 300, y: 300 }));
  straighten(project);
  const [box, wheel] = ['box', 'wheel'].map((id) => scene.item(id)!.bounds);
  expect(Math.round(wheel!.left - box!.left)).toBe(70);
  expect(Math.round(wheel!.top - box!.top)).toBe(40);
  expect(Math.round(box!.right - box!.left)).toBe(100);
});

test('a cut divides only the objects that its line crosses', () => {
  const project = openProject([picture as never]);
  putObject(project, 'crossed', 1, { kind: 'picture', transform: move(100, 100) });
  putObject(project, 'beyond', 2, { kind: 'picture', transform: move(300, 300) });
  putObject(project, 'beside', 3, { kind: 'picture', transform: move(150, 90), width: 60, height: 5 });
  const pieces = cutThrough(project, [
    { x: 120, y: 80 },
    { x: 170, y: 130 },
  ]);
  expect(pieces).toHaveLength(1);
  expect(project.scene.items.map(({ id, record }) => [id, record.wipes !== undefined])).toEqual([
    ['crossed', true],
    ['beyond', false],
    ['beside', false],
    [pieces[0], true],
  ]);
});
