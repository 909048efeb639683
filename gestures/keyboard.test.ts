// @vitest-environment jsdom
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { type HotkeyChord, type KeyboardGestureEvent, KeyboardGestureRecognizer, KeyName } from '#gestures';
import { Stage } from './stage.fixture.ts';

let stage: Stage;
let heard: KeyboardGestureEvent[];
let recognizer: KeyboardGestureRecognizer;
/**
 * The brackets hold the keys that are still pressed at that event, so "z complete [Control]" means
 * that only Control is left.
 */
const told = () => heard.map(({ phase, triggeringKey, pressedKeys }) => `${triggeringKey} ${phase} [${pressedKeys}]`);

beforeEach(() => {
  // Every key event sets the recognizer's time-out again, so the fake timers must be in place
  // before the first one.
  vi.useFakeTimers();
  stage = new Stage();
  heard = [];
});
afterEach(() => {
  stage.destroy();
  vi.useRealTimers();
});

/**
 * Without hotkeys, the default chord `AnyKey` applies, and each new key press starts a gesture.
 */
function listen(hotkeys?: readonly HotkeyChord[]): void {
  recognizer = new KeyboardGestureRecognizer({ handler: (event) => heard.push(event), hotkeys });
  stage.manager.addGestureRecognizer(recognizer);
}

test('a chord starts with the key that completes it, and ends when that key is released', () => {
  const undo: HotkeyChord = [KeyName.Control, KeyName.KeyZ];
  listen([[KeyName.Escape], undo]);
  stage.key('down', 'Control', 'ControlLeft');
  stage.key('down', 'z', 'KeyZ', { at: 100, ctrlKey: true });
  stage.key('down', 'z', 'KeyZ', { at: 600, ctrlKey: true, repeat: true });
  stage.key('up', 'z', 'KeyZ', { at: 700, ctrlKey: true });
  // Control alone completes neither chord, so nothing is heard before Z. The released key is
  // removed before the gesture handles the event, so the last list lacks it.
  expect(told()).toEqual(['z start [Control,z]', 'z update [Control,z]', 'z complete [Control]']);
  // Times count from the press of Z at 100, not from that of Control: 600 − 100 = 500 and 700 −
  // 100 = 600.
  expect(heard.map(({ totalTime, final }) => [totalTime, final])).toEqual([
    [0, undefined],
    [500, undefined],
    [600, true],
  ]);
  expect(heard[0]?.hotkey).toBe(undo);
});

test.each([
  ['Shift pressed in between', ['a', 'Shift', 'A']],
  ['Shift released in between', ['A', '', 'a']],
])('a key’s release ends its gesture even if the character has changed: %s', (_, [pressed, between, released]) => {
  listen();
  stage.key('down', pressed!, 'KeyA');
  if (between) stage.key('down', between, 'ShiftLeft');
  stage.key('down', released!, 'KeyA', { repeat: true });
  stage.key('up', released!, 'KeyA');
  // The gesture began with the other character, so only the physical key `KeyA` connects it to
  // this release.
  expect(heard.at(-1)).toMatchObject({ phase: 'complete', triggeringKey: released, hotkey: ['AnyKey'] });
  // The release must also remove the value from the press. Otherwise "a" would stay in the set
  // after "A" is released. In the first case Shift is still held, along with its own gesture.
  expect([...recognizer.activeKeys]).toEqual(between ? [between] : []);
  expect(recognizer.activeGestures.size).toBe(between ? 1 : 0);
});

test('a key whose release was missed ends with its next release', () => {
  listen();
  stage.key('down', 'a', 'KeyA');
  stage.key('down', 'a', 'KeyA');
  stage.key('up', 'a', 'KeyA');
  // The second press isn't a repeat, so it starts another gesture for the same key. One release
  // matches both and completes both.
  expect(told()).toEqual(['a start [a]', 'a start [a]', 'a complete []', 'a complete []']);
});

test('after ten seconds without a key event, held keys count as released', () => {
  listen();
  stage.key('down', 'a', 'KeyA', { at: 5 });
  vi.advanceTimersByTime(9999);
  expect(heard).toHaveLength(1);
  vi.advanceTimersByTime(1);
  // No key event causes this end, so the gesture repeats its last event with the final phase. That
  // is why the time is still 5.
  expect(heard.at(-1)).toMatchObject({ phase: 'complete', final: true, timeStamp: 5, totalTime: 0 });
  expect(recognizer.activeKeys.size).toBe(0);
});

test('keys in a text field are ignored, and losing focus or releasing Meta cancels held keys', () => {
  listen();
  const field = stage.surface.appendChild(document.createElement('input'));
  const button = stage.surface.appendChild(document.createElement('button'));
  stage.key('down', 'a', 'KeyA', { on: field });
  expect(heard).toEqual([]);

  // Each of these must cancel the held key by itself.
  const causes = [
    () => window.dispatchEvent(new FocusEvent('blur')),
    () => field.dispatchEvent(new FocusEvent('focusin', { bubbles: true })),
    () => stage.key('up', 'Meta', 'MetaLeft'),
  ];
  for (const cause of causes) {
    heard = [];
    stage.key('down', 'b', 'KeyB');
    // Focus on an element that takes no text must leave the key alone.
    button.dispatchEvent(new FocusEvent('focusin', { bubbles: true }));
    expect(told()).toEqual(['b start [b]']);
    cause();
    // The cancel event repeats the data from the press, so it still lists "b" although the
    // recognizer has already forgotten it.
    expect(told()).toEqual(['b start [b]', 'b cancel [b]']);
  }
});

test('a handler that removes the recognizer or focuses a text field gets no further chord', () => {
  const field = stage.surface.appendChild(document.createElement('input'));
  // Both reactions run inside the handler, while the recognizer is still going through its
  // hotkeys.
  const reactions = [() => field.focus(), () => stage.manager.removeGestureRecognizer(recognizer)];
  for (const react of reactions) {
    const started = vi.fn(react);
    recognizer = new KeyboardGestureRecognizer({
      hotkeys: [[KeyName.Escape], ['AnyKey']],
      // Reacts only to a start, so the cancel event that may follow isn't counted.
      handler: ({ phase }) => phase === 'start' && started(),
    });
    stage.manager.addGestureRecognizer(recognizer);
    stage.key('down', 'Escape', 'Escape');
    // Escape completes both chords, but the first start empties the set of pressed keys, so the
    // second chord no longer matches.
    expect([started.mock.calls.length, recognizer.hasRecognizedGestures]).toEqual([1, false]);
    stage.manager.removeGestureRecognizer(recognizer);
  }
});

// The release of Control isn't heard while the recognizer is removed. If removal kept the key, Z
// alone would complete the chord later.
test('a removed recognizer forgets the keys that were held', () => {
  listen([[KeyName.Control, KeyName.KeyZ]]);
  stage.key('down', 'Control', 'ControlLeft');
  stage.manager.removeGestureRecognizer(recognizer);
  stage.key('up', 'Control', 'ControlLeft');
  stage.manager.addGestureRecognizer(recognizer);
  stage.key('down', 'z', 'KeyZ');
  expect(heard).toEqual([]);
});
