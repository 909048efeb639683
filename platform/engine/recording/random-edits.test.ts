import { expect, test } from 'vitest';
import { type Change, checkRecord, type RecordedEvent, type RecordingRecord } from '../records/index.ts';
import type { RecordingMode } from '../vocabulary.ts';
import { clearRange, fadeIn, removeSound, removeTime, removeTimeAndEvents, speedUp, splitSound } from './edits.ts';
import { EditedBoard, picturesOf, put, recordingOf, setAlpha } from './recording.fixture.ts';
import { smooth } from './smooth.ts';
import { removeStretch, splitStretch } from './stretch-edits.ts';
import { stretchesOf } from './stretches.ts';
import { Take } from './take.ts';
import { timelineOf } from './timeline.ts';

const file = 'd41d8cd98f00b204e9800998ecf8427e';

let seed = 11;
function random(below: number): number {
  seed = (Math.imul(seed, 1664525) + 1013904223) >>> 0;
  return Math.floor((seed / 2 ** 32) * below);
}

function randomRecording(): RecordingRecord {
  const count = 50 + random(200);
  const events = Array.from({ length: random(60) }, (): RecordedEvent => {
    const id = `object-${random(8)}`;
    const frame = random(count);
    const duration = random(2) * random(20);
    const changes: Change[] = [[{ type: 'remove', id } as const], [put(id)], [setAlpha(id, random(100) / 100)]][
      random(3)
    ]!;
    return { frame, changes, ...(duration > 0 && { duration }) };
  });
  const sounds = random(2) ? { voice: { frame: 5, duration: count, file, offset: 0 } } : {};
  return recordingOf(count, [{ frame: 0, changes: [put('object-0')], isGiven: true }, ...events], {
    sounds,
    timings: {},
  });
}

/** Checks everything that playback relies on. */
function expectPlayable(recording: RecordingRecord, name: string): void {
  const { events, sounds, framesCount } = timelineOf(recording);
  expect(checkRecord(recording), name).toBeDefined();
  expect(framesCount, name).toBeGreaterThan(1);
  const known = new Set(['slide']);
  let last = 0;
  for (const { frame, duration, changes } of events) {
    expect(frame, name).toBeGreaterThanOrEqual(last);
    expect(frame + duration, name).toBeLessThanOrEqual(framesCount);
    last = frame;
    for (const change of changes) {
      if (change.type === 'put') known.add(change.record.id);
      else expect(known, name).toContain(change.id);
    }
  }
  for (const [index, { frame, duration }] of sounds.entries()) {
    expect(frame + duration, name).toBeLessThanOrEqual(sounds[index + 1]?.frame ?? framesCount);
  }
}

/** Each returns its changes, and a check of the resulting pictures if they can be predicted. */
const edits: Readonly<
  Record<string, (it: RecordingRecord, before: readonly string[]) => [Change[], ((now: string[]) => void)?]>
> = {
  removeTime: (it, before) => {
    const range = { offset: random(before.length), duration: 1 + random(40) };
    return [removeTime(it, range), (now) => expect(now).toEqual(before.toSpliced(range.offset, range.duration))];
  },
  smooth: (it, before) => {
    const range = { offset: random(before.length), duration: 20 + random(100) };
    return [smooth(it, range, []), (now) => expect(now.at(-1)).toEqual(before.at(-1))];
  },
  speedUp: (it, before) => {
    return [speedUp(it, { offset: random(before.length), duration: 30 }, 4), (now) => expect(now).toEqual(before)];
  },
  removeTimeAndEvents: (it, before) => [
    removeTimeAndEvents(it, { offset: random(before.length), duration: 1 + random(40) }),
  ],
  clearRange: (it, before) => [clearRange(it, { offset: random(before.length), duration: 1 + random(40) })],
  removeStretch: (it) => {
    const stretches = stretchesOf(timelineOf(it));
    return [stretches.length > 0 ? removeStretch(it, stretches[random(stretches.length)]!) : []];
  },
  splitStretch: (it, before) => {
    const stretch = stretchesOf(timelineOf(it))[0];
    return [stretch ? splitStretch(it, stretch, random(before.length)) : [], (now) => expect(now).toEqual(before)];
  },
  sounds: (it, before) => {
    const { sounds } = timelineOf(it);
    const sound = sounds[random(sounds.length)];
    if (!sound) return [[]];
    const all = [splitSound(it, sound, random(before.length)), fadeIn(it, sound), removeSound(it, sound)];
    return [all[random(3)]!, (now) => expect(now).toEqual(before)];
  },
  take: (it, before) => {
    const first = 1 + random(before.length);
    return [new Take(it, random(3) as RecordingMode, first).changesUntil(first + random(60))];
  },
};

test('after random edits, a recording can be played, and undo restores the original', () => {
  const names = Object.keys(edits);
  for (let round = 0; round < 150; round++) {
    const recording = randomRecording();
    const board = new EditedBoard(recording);
    let steps = 0;
    for (let turn = 0; turn < 10 && board.recording; turn++) {
      const before = picturesOf(board.recording);
      const name = names[random(names.length)]!;
      const [changes, check] = edits[name]!(board.recording, before);
      steps += Number(board.edit(() => changes));
      if (!board.recording) break;
      expectPlayable(board.recording, `round ${round}, turn ${turn}: ${name}`);
      check?.(picturesOf(board.recording));
    }
    for (; steps > 0; steps--) board.history.undo();
    expect(board.recording).toEqual(recording);
  }
});
