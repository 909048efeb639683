import { expect, test } from 'vitest';
import type { ObjectRecord, ShapeRecord } from '../records/index.ts';
import { ShapeBorderStyle } from '../vocabulary.ts';
import { changesOfLook } from './actions.ts';

const bare = { kind: 'shape', id: 'a', borderStyle: ShapeBorderStyle.None, borderWidth: 0 } as ShapeRecord;
const dashed = { ...bare, borderStyle: ShapeBorderStyle.Dashed, borderWidth: 8 };

const filled = { ...bare, fillColor: '#ff0000' };
const area = { kind: 'fill', id: 'b', slide: 'slide', order: 1 } as ObjectRecord;

test.each([
  ['a shape is empty again', filled, 'fillColor', { type: 'set', id: 'a', field: 'fillColor' }],
  ['a filled area is gone', area, 'color', { type: 'remove', id: 'b' }],
])('without a colour %s', (_, record, field, change) => {
  expect(changesOfLook(record, field, '#00000000')).toEqual([change]);
});

test.each([
  ['a colour gives a shape without a border one', bare, 'borderColor', '#ff0000', { borderStyle: 1, borderWidth: 4 }],
  ['so does a width', bare, 'borderWidth', 12, { borderStyle: 1 }],
  ['a border that is there stays as it is drawn', dashed, 'borderColor', '#ff0000', {}],
  ['a filling brings no border', bare, 'fillColor', '#ff0000', {}],
] as const)('%s', (_, record, field, value, others) => {
  const changes = changesOfLook(record, field, value).map(
    (change) => 'field' in change && [change.field, change.value],
  );
  expect(Object.fromEntries(changes.filter((change) => change !== false))).toEqual({ [field]: value, ...others });
});
