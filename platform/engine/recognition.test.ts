import { expect, test } from 'vitest';
import { inkLook } from './ink/ink.ts';
import { InkStroke } from './ink/ink-stroke.ts';
import { ObservableValues } from './observable-values.ts';
import { shapeFor } from './recognition.ts';
import { checkStep } from './records/check-step.ts';
import type { StrokeRecord } from './records/index.ts';
import { firstSettings } from './settings.ts';
import { LineInputType, LineType, ShapeType } from './vocabulary.ts';

const always = { isDrawingRecognitionEnabled: true };
const onLongPress = { isLongPressDrawingRecognitionEnabled: true };

test.each([
  ['by default, a pen line stays ink', {}, LineType.Pen, 900, false],
  ['with recognition always on, a pen line becomes a shape', always, LineType.Pen, 0, true],
  ['with recognition always on, a pencil line stays ink', always, LineType.Pencil, 0, false],
  ['with recognition on a long press, a line held at its end becomes a shape', onLongPress, LineType.Pen, 900, true],
  ['with recognition on a long press, a line released quickly stays ink', onLongPress, LineType.Pen, 100, false],
])('%s', (_, settings, lineType, rest, isShape) => {
  const look = inkLook({ red: 0, green: 0, blue: 255, alpha: 255 }, lineType, 1);
  const stroke = new InkStroke(look, { thickness: 4, input: LineInputType.Mouse });
  for (let at = 0; at <= 50; at++) stroke.add(100 + 4 * at, 100 + 2 * at, 8 * at);
  stroke.leave(301, 200, 400 + rest);
  const line = { id: 'line', slide: 'slide', order: 3, ...stroke.toRecord() } as StrokeRecord;
  const shape = shapeFor(line, stroke.rest, new ObservableValues({ ...firstSettings, ...settings }, () => {}));
  expect(shape?.shapeType).toBe(isShape ? ShapeType.Line : undefined);
  if (!shape) return;
  expect(shape).toMatchObject({ slide: 'slide', order: 3, borderColor: '#0000ff', borderWidth: 4 });
  const step = { author: 'ada', time: 1, changes: [{ type: 'put', record: shape }] };
  expect(
    checkStep(
      step,
      () => undefined,
      () => {},
      2,
    )?.changes,
  ).toHaveLength(1);
});
