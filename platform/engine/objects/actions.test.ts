import { expect, test } from 'vitest';
import type { ObjectRecord, ShapeRecord } from '../records/index.ts';
import { ShapeBorderStyle } from '../vocabulary.ts';
import { changesOfLook } from './actions.ts';

const bare = { kind: 'shape', id: 'a', borderStyle: ShapeBorderStyle.None, borderWidth: 0 } as ShapeRecord;
const dashed = { ...bare, borderStyle: ShapeBorderStyle.Dashed, borderWidth: 8 };

const filled = { ...bare, fillColor: '#ff0000' };
const area = { kind: 'fill', id: 'b', slide: 'slide', order: 1 } as ObjectRecord;

test.each([
  ['empties a filled shape', filled, 'fillColor', { type: 'set', id: 'a', field: 'fillColor' }],
  ['deletes a filled area', area, 'color', { type: 'remove', id: 'b' }],
])('choosing no colour %s', (_, record, field, change) => {
  expect(changesOfLook(record, field, '#00000000')).toEqual([change]);
});

test.each([
  ['a border colour adds a missing border', bare, 'borderColor', '#ff0000', { borderStyle: 1, borderWidth: 4 }],
  ['a border width adds a missing border', bare, 'borderWidth', 12, { borderStyle: 1 }],
  ['a new border colour keeps the style of the border', dashed, 'borderColor', '#ff0000', {}],
  ['a fill colour adds no border', bare, 'fillColor', '#ff0000', {}],
] as const)('%s', (_, record, field, value, others) => {
  const changes = changesOfLook(record, field, value).map(
    (change) => 'field' in change && [change.field, change.value],
  );
  expect(Object.fromEntries(changes.filter((change) => change !== false))).toEqual({ [field]: value, ...others });
});
