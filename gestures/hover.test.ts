// @vitest-environment jsdom
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { HoverGestureRecognizer, type PointerGestureEvent, type PointerRecognizerOptions } from '#gestures';
import { Stage } from './stage.fixture.ts';

let stage: Stage;
let heard: PointerGestureEvent[];
/**
 * Gives "start red" for an event with a target and just "start" for one without.
 */
const told = () => heard.map(({ phase, gestureTarget }) => (gestureTarget ? `${phase} ${gestureTarget}` : phase));
const mouse = { device: 'mouse' } as const;

beforeEach(() => {
  stage = new Stage();
  heard = [];
});
afterEach(() => stage.destroy());

function hover(options: Partial<PointerRecognizerOptions> = {}): HoverGestureRecognizer {
  const recognizer = new HoverGestureRecognizer({ handler: (event) => heard.push(event), ...options });
  stage.manager.addGestureRecognizer(recognizer);
  return recognizer;
}

/** Targets: "red" up to 100, "blue" up to 200, and none beyond that. */
const halves = vi.fn<NonNullable<PointerRecognizerOptions['targetIdentifier']>>(({ point }) =>
  point.x < 100 ? 'red' : point.x < 200 ? 'blue' : undefined,
);

// The move over the child is missing from the result, because its target isn't the surface itself.
// The press and the release are updates, so a click doesn't end the hover.
test('a hover lasts from when the mouse enters the surface until it leaves', () => {
  hover();
  const child = stage.surface.appendChild(document.createElement('div'));
  stage.pointer('enter', mouse);
  stage.pointer('move', { ...mouse, at: 10, x: 5 });
  stage.pointer('move', { ...mouse, at: 20, on: child });
  stage.pointer('down', { ...mouse, at: 30, buttons: 1 });
  stage.pointer('up', { ...mouse, at: 40 });
  stage.pointer('leave', { ...mouse, at: 50 });
  expect(told()).toEqual(['start', 'update', 'update', 'update', 'complete']);
  expect(heard.map((event) => event.pointersDown)).toEqual([0, 0, 1, 0, 0]);
  // The distance and the time difference stay at 0, because a hover computes each event from the
  // current input alone.
  expect(heard[1]).toMatchObject({ center: { x: 5 }, totalDistance: 0, deltaTime: 0 });
});

test('a hover checks its target every 50 ms and at each press and release, but not while a button is held', () => {
  hover({ targetIdentifier: halves });
  stage.pointer('enter', { ...mouse, at: 1000 });
  // This move is checked and sets the time from which the next interval counts. The calls so far
  // are then cleared, so that `looks` counts only its own event.
  stage.pointer('move', { ...mouse, at: 1001 });
  halves.mockClear();
  const looks = (type: string, at: number, buttons = 0) => {
    stage.pointer(type, { ...mouse, at, buttons });
    const { length } = halves.mock.calls;
    halves.mockClear();
    return length;
  };
  // 1051 is exactly 50 ms after the check at 1001, and the interval must be exceeded. At 1052 it
  // is 51 ms.
  expect(looks('move', 1051)).toBe(0);
  expect(looks('move', 1052)).toBe(1);
  expect(looks('down', 1053, 1)).toBe(1);
  // The interval has long passed, but a held button prevents the check. The release then checks at
  // once.
  expect(looks('move', 2000, 1)).toBe(0);
  expect(looks('up', 2001)).toBe(1);
});

test('a hover that needs a target ends when the target changes, and begins again on the next one', () => {
  hover({ targetIdentifier: halves, requireIdentifiedTargetToStart: true });
  stage.pointer('enter', { ...mouse, at: 1000, x: 250 });
  stage.pointer('move', { ...mouse, at: 1100, x: 240 });
  expect(heard).toEqual([]);
  stage.pointer('move', { ...mouse, at: 1200, x: 90 });
  stage.pointer('move', { ...mouse, at: 1300, x: 110 });
  stage.pointer('move', { ...mouse, at: 1400, x: 210 });
  // The move to x 110 causes three events: the end of red, the start of blue, and its own update.
  // At x 210 there is no target, which ends the hover.
  expect(told()).toEqual(['start red', 'complete red', 'start blue', 'update blue', 'complete']);
  // The end of red isn't final, because the same gesture continues on blue.
  expect(heard.map((event) => event.final)).toEqual([false, false, false, false, true]);
});

test('a hover sends an update when a modifier key changes', () => {
  hover({ targetIdentifier: halves });
  stage.pointer('enter', { ...mouse, at: 1000 });
  stage.pointer('move', { ...mouse, at: 1010, x: 7, buttons: 1 });
  stage.key('down', 'Shift', 'ShiftLeft', { at: 1500, shiftKey: true });
  // The position and the pressed button come from the last pointer event, the time and the
  // modifier from the key event.
  expect(heard.at(-1)).toMatchObject({
    phase: 'update',
    timeStamp: 1500,
    center: { x: 7 },
    triggeringInput: { shiftKey: true },
    pointersDown: 1,
  });
  // Losing the focus also clears the modifiers, so Shift doesn't appear to be held afterwards.
  window.dispatchEvent(new FocusEvent('blur'));
  expect(heard.at(-1)?.triggeringInput.shiftKey).toBe(false);
});

test('a hover limited to move events continues when the mouse leaves, and restarts after a capture', () => {
  const recognizer = hover({ supportedEventTypes: ['pointermove'] });
  stage.pointer('move', { ...mouse, at: 10 });
  stage.pointer('leave', { ...mouse, at: 20 });
  stage.pointer('move', { ...mouse, at: 30 });
  recognizer.onInputCaptured(1, 'a drag');
  stage.pointer('move', { ...mouse, at: 40 });
  // The leave event isn't a supported type, so the move at 30 is still an update. The capture
  // cancels the hover, and the next move begins another.
  expect(told()).toEqual(['start', 'update', 'cancel', 'start']);
});
