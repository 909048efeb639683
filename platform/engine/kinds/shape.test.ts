import { beforeAll, expect, test, vi } from 'vitest';
import type { ShapeRecord } from '../records/index.ts';
import { ShapeEndCapType, ShapeType } from '../vocabulary.ts';
import { shape } from './shape.ts';

beforeAll(() => {
  vi.stubGlobal('Path2D', class {});
});

test.each([
  ['the bounds of a line include its width', { shapeType: ShapeType.Line }, [-2, -2, 102, 2]],
  ['the bounds of an arrow include its head', { shapeType: ShapeType.Arrow }, [-2, -13, 102, 13]],
  ['the bounds include end caps', { shapeType: ShapeType.Line, endCapB: ShapeEndCapType.Radius }, [-16, -16, 116, 16]],
])('%s', (_, values, expected) => {
  const caps = { endCapA: ShapeEndCapType.None, endCapB: ShapeEndCapType.None };
  const record = { width: 100, height: 0, borderWidth: 4, ...caps, ...values } as ShapeRecord;
  const { left, top, right, bottom } = shape.boundsOf(record);
  expect([left, top, right, bottom].map(Math.round)).toEqual(expected);
});
