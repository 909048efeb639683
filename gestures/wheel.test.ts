// @vitest-environment jsdom
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import {
  DrawGestureRecognizer,
  type WheelGestureEvent,
  WheelGestureRecognizer,
  type WheelRecognizerOptions,
} from '#gestures';
import { Stage } from './stage.fixture.ts';

let stage: Stage;
let heard: WheelGestureEvent[];
const phases = () => heard.map((event) => event.phase).join(' ');

// Completion depends on a timeout of 75 ms, so the fake clock is installed before a gesture can
// set one. Advancing it doesn't change the events' `timeStamp`, which each test chooses with `at`.
beforeEach(() => {
  vi.useFakeTimers();
  stage = new Stage();
  heard = [];
});
afterEach(() => {
  stage.destroy();
  vi.useRealTimers();
});

/**
 * The options are spread last, so a test that passes its own `handler` replaces the one that fills
 * `heard`.
 */
function listen(options: Partial<WheelRecognizerOptions> = {}): void {
  stage.manager.addGestureRecognizer(new WheelGestureRecognizer({ handler: (event) => heard.push(event), ...options }));
}

// The scale is 1 - deltaY / 100, limited to 0.95 through 1.05: 10 gives 0.9, which is raised to
// 0.95, and -3 gives 1.03. The rotation is 100 / 50 = 2.
test.each([
  ['with Control zooms out, by a limited step', { ctrlKey: true, deltaY: 10 }, { deltaScale: 0.95, isScaling: true }],
  ['with Control zooms in', { ctrlKey: true, deltaY: -3 }, { deltaScale: 1.03, deltaRotation: 0 }],
  ['with Shift rotates', { shiftKey: true, deltaY: 100 }, { deltaRotation: 2, isRotating: true, deltaScale: 1 }],
  ['alone moves the view', { deltaX: 4, deltaY: 5 }, { deltaTranslation: { x: -4, y: -5 }, isTranslating: true }],
])('a wheel %s', (_, wheel, expected) => {
  listen();
  stage.wheel(wheel);
  expect(heard).toMatchObject([{ phase: 'start', ...expected }]);
});

test('quick wheel events form one gesture, which keeps its first type and ends after a pause', () => {
  listen();
  stage.wheel({ deltaY: 1, ctrlKey: true });
  vi.advanceTimersByTime(74);
  // This event comes 1 ms before the timeout and restarts it, so another full 75 ms must pass.
  stage.wheel({ deltaY: 2, at: 74 });
  vi.advanceTimersByTime(75);
  expect(phases()).toBe('start update complete');
  // The final event is built from the last wheel event. It repeats the scale 1 - 2 / 100 = 0.98,
  // and its total time is 74, not 149.
  expect(heard[2]).toMatchObject({ isScaling: true, deltaScale: 0.98, totalTime: 74, final: true });
  stage.wheel({ deltaY: 1, at: 200 });
  expect(heard[3]).toMatchObject({ phase: 'start', isTranslating: true });
});

test('a recognizer for zooming accepts other wheel events only while it zooms', () => {
  listen({ wheelActionsToRecognize: 'zoom' });
  stage.wheel({ deltaY: 1 });
  expect(heard).toEqual([]);
  // Control matters only for the start. The next event finds an active gesture and updates it,
  // still as a zoom.
  stage.wheel({ deltaY: 1, ctrlKey: true });
  stage.wheel({ deltaY: 1 });
  expect(heard[1]).toMatchObject({ phase: 'update', isScaling: true });
});

test('the wheel is ignored while a mouse button is held, unless that is allowed', () => {
  listen();
  stage.wheel({ buttons: 1 });
  expect(heard).toEqual([]);
  stage.wheel({});
  stage.wheel({ buttons: 1 });
  expect(phases()).toBe('start complete');
  // The first recognizer stays registered and writes to `heard` as well, so the name shows which
  // of them started.
  listen({ allowWheelWhileMouseButtonPressed: true, gestureName: 'free' });
  stage.wheel({ buttons: 1 });
  expect(heard.at(-1)).toMatchObject({ name: 'free', phase: 'start' });
});

test('a wheel gesture sends its start before it cancels and completes other gestures', () => {
  const order: string[] = [];
  const draw = (gestureName: string) => {
    // Only final events are recorded, which leaves out the start that the press causes.
    const handler = ({ phase, final }: { phase: string; final: boolean }) =>
      final && order.push(`${gestureName} ${phase}`);
    const recognizer = new DrawGestureRecognizer({ gestureName, handler });
    stage.manager.addGestureRecognizer(recognizer);
    return recognizer;
  };
  listen({
    completeAllOnStart: [draw('pen')],
    cancelAllOnStart: [draw('finger')],
    handler: ({ phase }) => order.push(`wheel ${phase}`),
  });
  stage.pointer('down', {});
  stage.wheel({});
  // The list to cancel is handled before the list to complete, whatever their order in the
  // options.
  expect(order).toEqual(['wheel start', 'finger cancel', 'pen complete']);
});

test('a wheel gesture starts only on an allowed target', () => {
  // Undefined doesn't count as a target, so the required target is absent.
  const targetIdentifier = vi.fn(() => undefined);
  listen({ targetIdentifier, requireIdentifiedTargetToStart: true });
  stage.wheel({ clientX: 9 });
  expect(heard).toEqual([]);
  expect(targetIdentifier).toHaveBeenCalledWith(expect.objectContaining({ inputType: 'wheel', point: { x: 9, y: 0 } }));
});
