// @vitest-environment jsdom
import { afterEach, beforeEach, describe, expect, test, vi } from 'vitest';
import {
  DoubleTapGestureRecognizer,
  DragGestureRecognizer,
  DrawGestureRecognizer,
  PinchGestureRecognizer,
  type PointerGestureEvent,
  PointerGestureRecognizer,
  type PointerRecognizerOptions,
  PressGestureRecognizer,
  TapGestureRecognizer,
  TwoFingerTapGestureRecognizer,
} from '#gestures';
import { Stage } from './stage.fixture.ts';

let stage: Stage;
let heard: PointerGestureEvent[];
const phases = () => heard.map((event) => event.phase).join(' ');
const last = () => heard.at(-1)!;

// The fake clock drives only the recognizers' waits. The `at` of a pointer event is its time stamp
// and is set separately, so a test that depends on both has to move both.
beforeEach(() => {
  vi.useFakeTimers();
  stage = new Stage();
  heard = [];
});
afterEach(() => {
  stage.destroy();
  vi.useRealTimers();
});

function add(
  Recognizer: new (options: PointerRecognizerOptions) => PointerGestureRecognizer,
  options: Partial<PointerRecognizerOptions> = {},
): PointerGestureRecognizer {
  // The options come last, so a test can replace the recording handler with its own.
  const recognizer = new Recognizer({ handler: (event) => heard.push(event), ...options });
  stage.manager.addGestureRecognizer(recognizer);
  return recognizer;
}

describe('a tap', () => {
  // The limits differ by a millisecond: a lift at exactly 250 ms still completes the gesture, but
  // only a shorter one adds to `tapCount`. A lift 8 px away is accepted, one 8.5 px away is not.
  test.each([
    ['that is short and still is counted', { at: 249, x: 8 }, 'start complete', 1],
    ['held for 250 ms is completed, but not counted', { at: 250 }, 'start complete', 0],
    ['held for more than 250 ms is cancelled', { at: 251 }, 'start cancel', 0],
    ['lifted elsewhere is cancelled', { at: 10, x: 8.5 }, 'start cancel', 0],
  ])('%s', (_, lift, expected, tapCount) => {
    add(TapGestureRecognizer);
    stage.pointer('down', {});
    stage.pointer('up', lift);
    expect([phases(), last().tapCount, last().final]).toEqual([expected, tapCount, true]);
  });

  test('with two fingers counts as one', () => {
    add(TwoFingerTapGestureRecognizer);
    stage.pointer('down', { id: 1 });
    expect(heard).toEqual([]);
    stage.pointer('down', { id: 2, x: 100, at: 50 });
    stage.pointer('up', { id: 1, at: 100 });
    stage.pointer('up', { id: 2, x: 100, at: 290 });
    expect(phases()).toBe('start complete');
    // With both fingers the center is at x = 50, and with the remaining one at x = 100. The total
    // distance is still 0, because lifting the first finger resets the baseline.
    expect(last()).toMatchObject({ tapCount: 1, pointersDown: 2, totalDistance: 0 });
  });
});

describe('a double tap', () => {
  // Presses for 50 ms and lifts in the same place. `at` is the time of the press.
  const click = (at: number, x = 0) => {
    stage.pointer('down', { device: 'mouse', at, x });
    stage.pointer('up', { device: 'mouse', at: at + 50, x });
  };

  test('completes with the second lift', () => {
    add(DoubleTapGestureRecognizer);
    click(0);
    // The first lift is at 50 ms, so a press at 349 ms comes one millisecond before the 300 ms
    // wait runs out. That press gives the update, and the first lift gives no event.
    vi.advanceTimersByTime(299);
    click(349, 20);
    expect(phases()).toBe('start update complete');
    expect(last()).toMatchObject({ tapCount: 2, pressCount: 2 });
  });

  // When the wait ends, the single tap is compared with the minimum: 1 is enough for a minimum of
  // 1, but not for 2.
  test.each([
    [2, 'start cancel'],
    [1, 'start complete'],
  ])('without a second tap, and with a minimum of %i, gives "%s"', (minTapsToComplete, expected) => {
    add(DoubleTapGestureRecognizer, { minTapsToComplete });
    click(0);
    vi.advanceTimersByTime(299);
    expect(phases()).toBe('start');
    vi.advanceTimersByTime(1);
    expect(phases()).toBe(expected);
  });

  test('is cancelled if the second press is too far away', () => {
    add(DoubleTapGestureRecognizer);
    click(0);
    // This press comes in time, but 151 px away. It ends the waiting gesture and doesn't begin one
    // of its own, or a second start would follow.
    click(100, 151);
    expect(phases()).toBe('start cancel');
  });

  test('ends without an event when its recognizer is removed, which works again once it is added', () => {
    const recognizer = add(DoubleTapGestureRecognizer);
    click(0);
    stage.manager.removeGestureRecognizer(recognizer);
    // Long enough for the 300 ms wait to run out, which would send a cancel event if the removal
    // had left its timer running.
    vi.advanceTimersByTime(1000);
    expect(phases()).toBe('start');
    stage.manager.addGestureRecognizer(recognizer);
    click(2000);
    click(2100);
    expect(phases()).toBe('start start update complete');
  });

  test('isn’t ended by the release of a click outside the surface', () => {
    add(DoubleTapGestureRecognizer, { minTapsToComplete: 1 });
    click(0, 500);
    // The window hears this lift although its press was outside the surface and never reached the
    // recognizer. It comes from the same mouse as the waiting tap, so it must neither end that
    // gesture nor move its center from 500 to 900.
    stage.pointer('up', { device: 'mouse', at: 150, x: 900, on: document.body });
    expect(phases()).toBe('start');
    vi.advanceTimersByTime(300);
    expect(phases()).toBe('start complete');
    expect(last()).toMatchObject({ tapCount: 1, center: { x: 500 } });
  });

  test('is not disturbed by the mouse moving between its clicks', () => {
    // With a minimum of 0 pointers, the gesture stays active between the clicks while nothing is
    // pressed. A mouse also sends moves then, and the only update expected here is that of the
    // second press.
    add(PointerGestureRecognizer, { minPointersWhileActive: 0, maxTapsToWaitFor: 2 });
    click(0);
    stage.pointer('move', { device: 'mouse', at: 80, x: 5 });
    click(100);
    expect(phases()).toBe('start update complete');
  });
});

describe('a drag', () => {
  test('reports all movement since the press once it has moved far enough', () => {
    add(DragGestureRecognizer);
    stage.pointer('down', { x: 10 });
    stage.pointer('move', { x: 13, at: 10 });
    expect(heard).toEqual([]);
    stage.pointer('move', { x: 15, at: 20 });
    stage.pointer('move', { x: 25, at: 30 });
    stage.pointer('up', { x: 25, at: 40 });
    expect(phases()).toBe('start update update update complete');
    // The move to 13 is held back and reported after the start, once the move to 15 has covered
    // the required distance. Totals therefore count from the press at 10, not from where the drag
    // was recognized.
    expect(heard.map((event) => event.translation.x)).toEqual([0, 3, 5, 15, 15]);
    // Each value is the last step over its time: 3 px in 10 ms is 300 px/s, then 2 px gives 200
    // and 10 px gives 1000. The last event always has zero.
    expect(heard.map((event) => event.velocity.x)).toEqual([0, 300, 200, 1000, 0]);
  });

  // A gesture that was never recognized ends silently, without even a cancel event.
  test('that doesn’t move far enough sends no events', () => {
    add(DragGestureRecognizer);
    stage.pointer('down', {});
    stage.pointer('move', { x: 4, at: 10 });
    stage.pointer('up', { x: 4, at: 20 });
    expect(heard).toEqual([]);
  });

  test('on a child of the surface does not jump from the press to the first move', () => {
    const child = stage.surface.appendChild(document.createElement('div'));
    // The press is sent to the child, but the surface captures the pointer and gets the moves. If
    // the press were measured from the child's corner, it would be at (10, 10), and a move of 1 px
    // would look like one of about 360 px and start a drag.
    child.getBoundingClientRect = () => ({ left: 300, top: 200 }) as DOMRect;
    add(DragGestureRecognizer);
    stage.pointer('down', { x: 310, y: 210, on: child });
    stage.pointer('move', { x: 311, y: 210, at: 10 });
    expect(heard).toEqual([]);
  });

  test('with a required button ignores other buttons and fingers', () => {
    add(DragGestureRecognizer, { requiredButtonToStart: 2 });
    for (const pointer of [{ device: 'mouse', button: 0 } as const, { device: 'touch', button: 2 } as const]) {
      stage.pointer('down', pointer);
      stage.pointer('move', { device: pointer.device, x: 50 });
      stage.pointer('up', { device: pointer.device, x: 50 });
    }
    expect(heard).toEqual([]);
    stage.pointer('down', { device: 'mouse', button: 2 });
    // A pointer move reports button -1 when no button has changed, so the required button can be
    // checked only at the press.
    stage.pointer('move', { device: 'mouse', button: -1, x: 50 });
    expect(phases()).toBe('start update');
  });
});

test('a press gesture starts after half a second without movement', () => {
  add(PressGestureRecognizer);
  stage.pointer('down', {});
  stage.pointer('move', { x: 3, at: 100 });
  vi.advanceTimersByTime(499);
  expect(heard).toEqual([]);
  vi.advanceTimersByTime(1);
  // Both events are sent when the wait ends. The start keeps the time of the press, and the update
  // carries the 500 ms that have passed, though no pointer event arrived at that moment.
  expect(heard.map(({ phase, totalTime }) => [phase, totalTime])).toEqual([
    ['start', 0],
    ['update', 500],
  ]);
  // Movement matters only while the gesture is pending. Once it has started, even 300 px don't
  // cancel it.
  stage.pointer('move', { x: 300, at: 600 });
  stage.pointer('up', { x: 300, at: 700 });
  expect(phases()).toBe('start update update complete');
});

test('a press gesture that also needs movement begins with a start event', () => {
  add(PressGestureRecognizer, { minDistancePending: 5 });
  stage.pointer('down', {});
  vi.advanceTimersByTime(500);
  // The time has already passed, so this move meets the last condition. The start must still be
  // sent before the update.
  stage.pointer('move', { x: 6, at: 600 });
  expect(phases()).toBe('start update');
});

test('a pinch doesn’t jump when a finger is added or lifted', () => {
  add(PinchGestureRecognizer);
  stage.pointer('down', { id: 1, x: 0 });
  stage.pointer('move', { id: 1, x: 40, at: 10 });
  stage.pointer('down', { id: 2, x: 140, at: 20 });
  expect(heard).toEqual([]);
  stage.pointer('move', { id: 2, x: 240, at: 30 });
  // The second finger set the baseline: fingers at 40 and 140, so a spread of 100 and a center of
  // 90. Now they are at 40 and 240, which gives 200 / 100 = 2 and 140 - 90 = 50.
  expect(last()).toMatchObject({ scale: 2, deltaScale: 2, center: { x: 140 }, translation: { x: 50 }, pressCount: 1 });

  stage.pointer('up', { id: 1, x: 40, at: 40 });
  stage.pointer('move', { id: 2, x: 241, at: 50 });
  // Lifting finger 1 moves the center from 140 to 240. The baseline is reset there, so only the
  // step from 240 to 241 counts. One finger has no spread, hence scale 1.
  expect(last()).toMatchObject({ scale: 1, rotation: 0, deltaTranslation: { x: 1 }, translation: { x: 1 } });

  stage.pointer('down', { id: 3, x: 241, y: 100, at: 60 });
  // The new finger shifts the center to y = 50, yet its update reports no movement. Having two
  // fingers down again counts as a second press.
  expect(last()).toMatchObject({ phase: 'update', deltaTranslation: { x: 0, y: 0 }, deltaRotation: 0, pressCount: 2 });
  stage.pointer('move', { id: 3, x: 241, y: 50, at: 70 });
  // The spread falls from 100 to 50, and the center from y = 50 to y = 25.
  expect(last()).toMatchObject({ scale: 0.5, deltaTranslation: { x: 0, y: -25 } });

  stage.pointer('up', { id: 2, x: 241, at: 80 });
  stage.pointer('up', { id: 3, x: 241, y: 50, at: 90 });
  // The updates are two moves of finger 2, then the press and the move of finger 3. Lifting a
  // finger while another stays down sends nothing.
  expect(phases()).toBe('start update update update update complete');
  expect(new Set(heard.map((event) => event.gestureId)).size).toBe(1);
});

test('if only one gesture is allowed, a second finger joins it only nearby and on the same target', () => {
  const pinch = { maxSimultaneousGestures: 1, maxDistanceBetweenInitialInputs: 100 };
  add(PinchGestureRecognizer, {
    ...pinch,
    requireIdentifiedTargetToStart: true,
    // Zero is a valid target, so a target must not be tested for being truthy.
    targetIdentifier: ({ point }) => (point.y < 50 ? 0 : 'other'),
  });
  // Finger 2 is 101 px from the first, and finger 3 is near enough but on another target. Neither
  // may join, nor begin a gesture of its own, as finger 1 already holds the only one allowed.
  // Finger 4 meets both conditions.
  stage.pointer('down', { id: 1 });
  stage.pointer('down', { id: 2, x: 101 });
  stage.pointer('move', { id: 2, x: 150 });
  stage.pointer('down', { id: 3, y: 60 });
  stage.pointer('move', { id: 3, y: 90 });
  expect(heard).toEqual([]);
  stage.pointer('down', { id: 4, x: 50 });
  stage.pointer('move', { id: 4, x: 90 });
  expect([phases(), last().gestureTarget]).toEqual(['start update', 0]);
});

test('a second move with the same time stamp is ignored from a pen, but not from a finger', () => {
  add(DrawGestureRecognizer);
  for (const device of ['pen', 'touch'] as const) {
    stage.pointer('down', { device });
    stage.pointer('move', { device, x: 5, at: 10 });
    stage.pointer('move', { device, x: 6, at: 10 });
    stage.pointer('cancel', { device, at: 20 });
  }
  expect(phases()).toBe('start update cancel start update update cancel');
});

describe('capture', () => {
  test.each([
    ['a listed recognizer', (tap: PointerGestureRecognizer) => ({ captureOnStart: [tap] })],
    ['every other recognizer', () => ({ captureEverywhereOnStart: true })],
  ])('takes the pointer from %s, even if that one starts later in the same event', (_, options) => {
    const tap = new TapGestureRecognizer({ handler: (event) => heard.push(event) });
    // The drag is added before the tap, so it starts and captures the pointer when the tap hasn't
    // yet seen the press.
    add(DragGestureRecognizer, { gestureName: 'grab', minDistancePending: 0, ...options(tap) });
    stage.manager.addGestureRecognizer(tap);
    stage.pointer('down', {});
    expect(heard.map(({ name, phase }) => `${name} ${phase}`)).toEqual(['grab start', 'tap start']);
    // The tap has already reported its start, so the capture has to reach it after the event has
    // gone round. It is cancelled by the next frame.
    vi.advanceTimersToNextFrame();
    expect(last()).toMatchObject({ name: 'tap', phase: 'cancel', final: true });
    stage.pointer('up', { at: 50 });
    expect(heard.slice(3).map(({ name, phase }) => `${name} ${phase}`)).toEqual(['grab complete']);
  });
});

test('a gesture ends once, even when its handler ends it again or fails', () => {
  const recognizer: PointerGestureRecognizer = add(DrawGestureRecognizer, {
    handler: (event) => {
      heard.push(event);
      if (!event.final) return;
      // The gesture is already ending here, so this call must not send a second final event. The
      // error still reaches the caller, but must not leave the gesture active.
      recognizer.cancelActiveGestures();
      throw new Error('handler');
    },
  });
  stage.pointer('down', {});
  expect(() => recognizer.completeActiveGestures()).toThrow('handler');
  expect([phases(), recognizer.hasRecognizedGestures]).toEqual(['start complete', false]);
});

test('with random input, each gesture has exactly one start and one end', () => {
  const random = sequence(7);
  const presets = [TapGestureRecognizer, DoubleTapGestureRecognizer, PressGestureRecognizer, DragGestureRecognizer];
  const others = [...presets, TwoFingerTapGestureRecognizer, DrawGestureRecognizer].map((Preset) => add(Preset));
  // Lets gestures cancel each other: the pinch takes pointers from the first four recognizers when
  // it starts, and from all the others when it completes.
  add(PinchGestureRecognizer, { captureOnStart: others.slice(0, 4), captureOnComplete: others });
  for (let at = 0, step = 0; step < 4000; step++) {
    // The factor 5.05 makes a cancel rare, about one step in a hundred, so most gestures have to
    // end in other ways.
    const type = ['down', 'up', 'move', 'move', 'move', 'cancel'][Math.floor(random() * 5.05)]!;
    stage.pointer(type, { id: Math.floor(random() * 4), x: random() * 30, y: random() * 30, at });
    // The fourth power makes most pauses short, with half of them under 44 ms, while some outlast
    // the 300 ms wait for a tap or the 500 ms of a press.
    const pause = Math.floor(random() ** 4 * 700);
    vi.advanceTimersByTime(pause);
    at += pause;
  }
  // Ends whatever is still pressed. The second that follows lets waits for another tap run out, so
  // no gesture is left without its end.
  for (const id of [0, 1, 2, 3]) stage.pointer('cancel', { id });
  vi.advanceTimersByTime(1000);

  const told = new Map<string, string>();
  // Gestures of several recognizers overlap, so the phases are collected by gesture before their
  // order is checked.
  for (const { gestureId, phase } of heard) told.set(gestureId, `${told.get(gestureId) ?? ''} ${phase}`);
  // Without this, the check below would also pass if hardly any gesture had been recognized.
  expect(told.size).toBeGreaterThan(500);
  for (const story of told.values()) expect(story).toMatch(/^ start( update)*( complete| cancel)$/);
});

test('a recognizer refuses options that can never work', () => {
  const handler = () => {};
  expect(() => new DragGestureRecognizer({ handler, requireIdentifiedTargetToStart: true })).toThrow(
    'targetIdentifier must be provided when requirePresentGestureTarget=true',
  );
  expect(() => new DragGestureRecognizer({ handler, minPointersToStart: 2 })).toThrow(
    'maxPointersWhileActive must be greater than minPointersToStart',
  );
});

/** Returns a generator of numbers between 0 and 1 that are the same in every run. */
function sequence(seed: number): () => number {
  // The seed must not be 0, which would stay 0 forever. The products stay far below 2^53, so the
  // arithmetic is exact and a failing run can be repeated.
  let state = seed;
  return () => {
    state = (state * 48271) % 2147483647;
    return state / 2147483647;
  };
}
