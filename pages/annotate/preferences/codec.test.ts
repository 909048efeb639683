// @vitest-environment jsdom
import { expect, test } from 'vitest';
import { defaultToolConfigurationState } from '#whiteboard';
import { defaultColors } from '../store/colors-slice.ts';
import { colorToInteger, encodeAnnotatePreferences, integerToColor, readAnnotatePreferences } from './codec.ts';

const screen = { width: 1000, height: 500 };
const toolConfig = { ...defaultToolConfigurationState, penThickness: 16, highlighterThickness: 4, eraserThickness: 3 };

const read = (record: unknown) =>
  readAnnotatePreferences({ 'IDPConfig_V1.1': JSON.stringify(record) }, defaultColors, screen);

test('saved colours, sizes, theme and position are restored', () => {
  const color = { ...defaultColors, penColor2: '#123ABC', penColorSelectedIndex: 2, highlighterColor1: '#00FF01' };
  const place = { x: 250, y: 100, vertical: true };
  const record = encodeAnnotatePreferences({ color, toolConfig, controls: { theme: 'light' } }, place, screen);
  expect(record.toolbarPos).toEqual({ scaleX: 0.25, scaleY: 0.2, isVertical: true, theme: 'light' });
  expect(record.eraser.eraserSizeIndex).toBe(3);
  expect(read(record)).toEqual({
    patch: { theme: 'light', color, thickness: { pen: 16, pencil: 2, highlighter: 4, eraser: 16 } },
    position: place,
  });
});

test.each([
  ['#EB5F61', 0xff, -1351839],
  ['#000000', 0xff, -16777216],
  ['#FF41D5', 0x80, -2130755115],
])('the colour %s with the alpha %i is stored as the number %i', (color, alpha, value) => {
  expect(colorToInteger(color, alpha)).toBe(value);
  expect(integerToColor(value)).toBe(color);
});

test.each([
  ['no record', undefined],
  ['null', null],
  ['a text', 'x'],
  [
    'fields of the wrong type',
    { pen: 3, highlighter: { highlighterColors: 'red' }, toolbarPos: { scaleX: 1.2, scaleY: 0.5 } },
  ],
])('reading %s gives the default preferences', (_, record) => {
  const { patch, position } = read(record);
  expect(patch.color).toMatchObject({ penColor1: '#EB5F61', penColorSelectedIndex: 1, pencilColorSelectedIndex: 4 });
  expect(patch.thickness).toEqual({ pen: 2, highlighter: 8, eraser: 16 });
  expect(position).toEqual({ x: undefined, y: undefined, vertical: false });
});
