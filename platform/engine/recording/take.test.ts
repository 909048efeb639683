import { expect, test } from 'vitest';
import type { Change } from '../records/index.ts';
import { RecordingMode } from '../vocabulary.ts';
import { removeTime } from './edits.ts';
import { EditedBoard, put, recordingOf } from './recording.fixture.ts';
import { Take } from './take.ts';
import { timelineOf } from './timeline.ts';

const file = 'd41d8cd98f00b204e9800998ecf8427e';

/** A recording of 100 frames, with an object added every ten frames, from which frames 20 to 39 were cut. */
function board(): EditedBoard {
  const events = Array.from({ length: 10 }, (_, index) => ({ frame: index * 10, changes: [put(`old-${index * 10}`)] }));
  const edited = new EditedBoard(recordingOf(100, events));
  edited.edit((recording) => removeTime(recording, { offset: 20, duration: 20 }));
  return edited;
}

function record(edited: EditedBoard, mode: RecordingMode, first: number, until: number): string[] {
  const recording = edited.recording!;
  const take = new Take(recording, mode, first);
  const event: Change = {
    type: 'entry',
    id: recording.id,
    field: 'events',
    key: 'new',
    value: { frame: take.sourceAt(first + 5), changes: [put('new')] },
  };
  const sounds = take.soundsBetween(first, until, file).map((value, index): Change => {
    return { type: 'entry', id: recording.id, field: 'sounds', key: `sound-${index}`, value };
  });
  edited.edit(() => [event, ...take.changesUntil(until), ...sounds]);
  const { events, framesCount, sounds: heard } = timelineOf(edited.recording!);
  const voice = heard.map(({ frame, duration, offset }) => `${frame}+${duration}@${offset}`);
  const names = events.map(({ frame, changes }) => `${frame} ${(changes[0] as { record: { id: string } }).record.id}`);
  return [...names, `${framesCount} frames`, ...voice];
}

const olds = ['0 old-0', '10 old-10', '20 old-20', '20 old-30', '20 old-40', '30 old-50'];

test('Insert mode moves all later events by the length of the new recording', () => {
  const later = ['55 old-60', '65 old-70', '75 old-80', '85 old-90', '95 frames', '35+15@0'];
  expect(record(board(), RecordingMode.Insert, 35, 50)).toEqual([...olds, '40 new', ...later]);
});

test('Overwrite mode replaces the events in the recorded range, and keeps the others in place', () => {
  const later = ['50 old-70', '60 old-80', '70 old-90', '80 frames', '35+15@0'];
  expect(record(board(), RecordingMode.Overwrite, 35, 50)).toEqual([...olds, '40 new', ...later]);
});

test('Mix mode keeps the old events, and divides the new voice at an earlier cut', () => {
  const rest = ['20 old-20', '20 old-30', '20 old-40', '30 old-50', '40 old-60', '50 old-70', '60 old-80', '70 old-90'];
  const voice = ['15+5@0', '20+15@5'];
  expect(record(board(), RecordingMode.Mix, 15, 35)).toEqual([
    ...['0 old-0', '10 old-10', ...rest.slice(0, 3), '20 new', ...rest.slice(3)],
    ...['80 frames', ...voice],
  ]);
});

test.each(Object.entries(RecordingMode))('%s mode extends a recording at its end', (_, mode) => {
  const all = record(board(), mode, 80, 120);
  expect(all.slice(-3)).toEqual(['85 new', '120 frames', '80+40@0']);
  const first = new EditedBoard(recordingOf(0));
  expect(record(first, mode, 0, 30)).toEqual(['5 new', '30 frames', '0+30@0']);
});

test('a voice recorded past the end of an older recording has no gap', () => {
  const edited = new EditedBoard(recordingOf(50));
  expect(record(edited, RecordingMode.Mix, 40, 90)).toEqual(['45 new', '90 frames', '40+50@0']);
});

test('Overwrite mode removes an old voice gradually, and plays no part of it twice', () => {
  const edited = new EditedBoard(
    recordingOf(100, [], { sounds: { old: { frame: 0, duration: 100, file, offset: 0 } } }),
  );
  edited.edit((recording) => removeTime(recording, { offset: 50, duration: 10 }));
  const take = new Take(edited.recording!, RecordingMode.Overwrite, 20);
  const heard = (frame: number) => {
    edited.edit(() => take.changesUntil(frame));
    return timelineOf(edited.recording!).sounds.map((sound) => `${sound.frame}+${sound.duration}@${sound.offset}`);
  };
  expect(heard(30)).toEqual(['0+20@0', '30+20@30', '50+40@60']);
  expect(heard(40)).toEqual(['0+20@0', '40+10@40', '50+40@60']);
  expect(heard(70)).toEqual(['0+20@0', '70+20@80']);
  expect(heard(95)).toEqual(['0+20@0']);
});
