import { expect, test } from 'vitest';
import type { RecordingRecord } from '../records/index.ts';
import { fadeIn, removeTime, removeTimeAndEvents, silence, speedUp, splitSound } from './edits.ts';
import { EditedBoard, picturesOf, put, recordingOf, setAlpha } from './recording.fixture.ts';
import { timelineOf } from './timeline.ts';

const file = 'd41d8cd98f00b204e9800998ecf8427e';
const voice = { voice: { frame: 0, duration: 100, file, offset: 0 } };

function after(recording: RecordingRecord, ...edits: ((recording: RecordingRecord) => readonly object[])[]) {
  const board = new EditedBoard(recording);
  for (const edit of edits) board.edit(edit as never);
  return board.recording!;
}

test('cutting time out of a recording leaves the remaining frames unchanged', () => {
  const recording = recordingOf(100, [
    { frame: 0, changes: [put('early')], isGiven: true },
    { frame: 30, changes: [put('within')] },
    { frame: 60, changes: [setAlpha('within', 0.5), setAlpha('early', 0.5)] },
  ]);
  const before = picturesOf(recording);
  const cut = after(recording, (it) => removeTime(it, { offset: 20, duration: 20 }));
  expect(picturesOf(cut)).toEqual(before.toSpliced(20, 20));
});

test('deleting recorded events also deletes later changes to the objects that they added', () => {
  const recording = recordingOf(100, [
    { frame: 0, changes: [put('early')], isGiven: true },
    { frame: 10, changes: [put('within')] },
    { frame: 60, changes: [setAlpha('within', 0.5), setAlpha('early', 0.5)] },
    { frame: 70, changes: [setAlpha('within', 0.2)] },
  ]);
  const cut = after(recording, (it) => removeTimeAndEvents(it, { offset: 0, duration: 40 }));
  expect(timelineOf(cut).events.map(({ frame, changes }) => [frame, changes])).toEqual([
    [0, [put('early')]],
    [20, [setAlpha('early', 0.5)]],
  ]);
});

test('a recording is removed when all its time is cut out, and undo restores it', () => {
  const recording = recordingOf(100, [{ frame: 10, changes: [put('a')] }]);
  const board = new EditedBoard(recording);
  board.edit((it) => removeTime(it, { offset: 1, duration: 500 }));
  expect(board.recording).toBeUndefined();
  board.history.undo();
  expect(board.recording).toEqual(recording);
});

test.each<[string, (recording: RecordingRecord) => readonly object[], object[]]>([
  [
    'a cut in the middle leaves two parts',
    (it) => removeTime(it, { offset: 20, duration: 30 }),
    [
      { frame: 0, duration: 20, offset: 0 },
      { frame: 20, duration: 50, offset: 50 },
    ],
  ],
  [
    'silencing a range leaves the rest in its place',
    (it) => silence(it, { offset: 20, duration: 30 }),
    [
      { frame: 0, duration: 20, offset: 0 },
      { frame: 50, duration: 50, offset: 50 },
    ],
  ],
  [
    'a split leaves no gap',
    (it) => splitSound(it, timelineOf(it).sounds[0]!, 40),
    [
      { frame: 0, duration: 40, offset: 0 },
      { frame: 40, duration: 60, offset: 40 },
    ],
  ],
  [
    'a fade-in lasts for 30 frames',
    (it) => fadeIn(it, timelineOf(it).sounds[0]!),
    [{ frame: 0, duration: 100, offset: 0, startVolume: 0, fadeIn: 30 }],
  ],
  [
    'speeding up a range doesn’t divide it',
    (it) => speedUp(it, { offset: 20, duration: 30 }, 4),
    [{ frame: 0, duration: 100 }],
  ],
])('sound: %s', (_, edit, expected) => {
  expect(timelineOf(after(recordingOf(100, [], { sounds: voice }), edit)).sounds).toMatchObject(expected);
});

test('a sound that is cut during its fade-in continues at the volume reached there', () => {
  const recording = recordingOf(100, [], { sounds: { voice: { ...voice.voice, fadeIn: 40 } } });
  const cut = after(recording, (it) => removeTime(it, { offset: 0, duration: 10 }));
  expect(timelineOf(cut).sounds).toMatchObject([{ frame: 0, offset: 10, startVolume: 0.25, fadeIn: 30 }]);
});

test('if a recording has more sounds than can be played, the newest are', () => {
  // The clips leave out every second frame, so each long sound is played in a thousand pieces.
  const clips = Array.from({ length: 1000 }, (_, at) => ({ source: 2 * at, duration: 1 }));
  const long = { ...voice.voice, duration: 2000 };
  const sounds = Object.fromEntries(Array.from({ length: 25 }, (_, at) => [`sound-${at}`, long]));
  const played = timelineOf(recordingOf(0, [], { clips, sounds: { ...sounds, ...voice } })).sounds;
  expect(played.filter(({ key }) => key === 'voice')).toHaveLength(50);
});

test('after a cut in a recording, a playing video skips the time that was removed', () => {
  const playing = { id: 'film', isPlaying: true, time: 2, volume: 1 };
  const recording = recordingOf(300, [{ frame: 30, changes: [], player: playing }]);
  const cut = after(recording, (it) => removeTime(it, { offset: 90, duration: 60 }));
  expect(timelineOf(cut).events.map(({ frame, player }) => [frame, player?.time])).toEqual([
    [30, 2],
    [90, 6],
  ]);
});

test('a playback rate applies to a range of the timeline, and the normal rate removes it', () => {
  const recording = recordingOf(100);
  const fast = after(
    recording,
    (it) => speedUp(it, { offset: 10, duration: 50 }, 4),
    (it) => removeTime(it, { offset: 20, duration: 10 }),
    (it) => speedUp(it, { offset: 30, duration: 10 }, 1),
  );
  expect(timelineOf(fast).rates).toMatchObject([
    { frame: 10, duration: 20, rate: 4 },
    { frame: 40, duration: 10, rate: 4 },
  ]);
});
