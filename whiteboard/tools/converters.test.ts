// @vitest-environment jsdom
import { expect, test } from 'vitest';
import type { GestureTargetQuery, PointerGestureEvent, WheelGestureEvent } from '#gestures';
import {
  createToolGestureGuard,
  toEngineGestureEvent,
  toEnginePointerInput,
  toEngineTapEvent,
  toLineInputType,
} from './converters.ts';

const press = (pointerType: string, buttons: number) =>
  ({ pointerType, buttons, clientX: 3, clientY: 4 }) as PointerEvent;

test.each([
  ['mouse', 1, 0, false, 2],
  ['pen', 1, 1, false, 4],
  ['pen', 32, 1, true, 8],
  // Only the eraser end alone counts, not together with another button.
  ['pen', 33, 1, false, 4],
  ['touch', 32, 2, false, 1],
])('a %s with the buttons %i becomes the input type %i', (pointerType, buttons, value, isEraser, lineInputType) => {
  const event = press(pointerType, buttons);
  expect(toEnginePointerInput(event)).toMatchObject({ point: { x: 3, y: 4 }, pointerInputType: { value }, isEraser });
  const input = { pointerType, buttons, isStylus: pointerType === 'pen', isMouse: pointerType === 'mouse' };
  expect(toLineInputType(input as never)).toBe(lineInputType);
});

test('if only the pen draws, it doesn’t operate other tools', () => {
  const settings = { prefersStylusDrawing: false };
  const accepts = createToolGestureGuard(settings);
  const answers = () => [press('pen', 1), press('pen', 32), press('touch', 1), press('mouse', 1)].map(accepts);
  expect(answers()).toEqual([true, false, true, true]);
  settings.prefersStylusDrawing = true;
  expect(answers()).toEqual([false, false, true, true]);
});

test('wheel and hover events become gestures without touches', () => {
  const location = { x: 1, y: 2 };
  const wheel = { phase: 'update', location, isScaling: false, isTranslating: true, deltaTranslation: { x: 0, y: -9 } };
  expect(toEngineGestureEvent(wheel as unknown as WheelGestureEvent)).toMatchObject({
    state: { value: 2 },
    location,
    translation: { x: 0, y: -9 },
    numberOfTouches: 0,
    isIndirect: true,
    isScroll: true,
  });
  const hover = { point: location, inputType: 'wheel', timeStamp: 7 } as GestureTargetQuery;
  expect(toEngineGestureEvent(hover)).toMatchObject({ state: { value: 0 }, location, scale: 1, isScroll: false });
  expect(toEnginePointerInput(hover)).not.toHaveProperty('pointerInputType');
});

test('only the main mouse button makes a primary tap, and an unknown phase is an error', () => {
  const tap = (button: number, phase = 'complete') =>
    toEngineTapEvent({ phase, center: { x: 0, y: 0 }, triggeringInput: { button } } as unknown as PointerGestureEvent);
  expect([tap(0), tap(2)].map(({ isPrimary }) => isPrimary)).toEqual([true, false]);
  expect(() => tap(0, 'rest')).toThrow('Unknown gesture event phase: rest');
});
