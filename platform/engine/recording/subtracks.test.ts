import { expect, test } from 'vitest';
import type { BoardRecord, Change, RecordingRecord } from '../records/index.ts';
import { LineInputType, LineType, PencilHardness, TrackChangeType } from '../vocabulary.ts';
import { removeTime, removeTimeAndEvents } from './edits.ts';
import { EditedBoard, picturesOf, put, recordingOf, setAlpha, slide } from './recording.fixture.ts';
import { smooth } from './smooth.ts';
import { removeStretch, splitStretch } from './stretch-edits.ts';
import { canvasSubtracksOf } from './subtracks.ts';
import { timelineOf } from './timeline.ts';
import { moveTo } from './z-positions.ts';

function stroke(id: string, length = 100, values: object = {}): Change {
  const record = {
    kind: 'stroke',
    id,
    slide,
    order: 1,
    samples: [0, 0, 0, 0.5, length, 0, 100, 0.5],
    lineType: LineType.Pen,
    color: '#ff0000',
    thickness: 4,
    hardness: PencilHardness.HB,
    input: LineInputType.Mouse,
    ...values,
  };
  return { type: 'put', record: record as BoardRecord };
}

const intoWord = (id: string): Change => ({ type: 'set', id, field: 'group', value: 'word' });
const move = (id: string): Change => ({ type: 'set', id, field: 'transform', value: [1, 0, 0, 1, 5, 5] });

/**
 * A word is written in three strokes on a slide that already has a picture. Much later it is moved while something else
 * is drawn.
 */
const lesson = recordingOf(400, [
  { frame: 0, changes: [stroke('old')], isGiven: true },
  { frame: 10, duration: 10, changes: [stroke('w')] },
  { frame: 30, duration: 10, changes: [put('word'), intoWord('w'), stroke('o', 100, { group: 'word' })] },
  { frame: 50, duration: 10, changes: [stroke('rd', 100, { group: 'word' })] },
  { frame: 200, duration: 50, changes: [move('w'), move('o'), move('rd'), move('old')] },
  { frame: 220, duration: 10, changes: [stroke('other')] },
]);

function subtracksOf(recording: RecordingRecord) {
  return canvasSubtracksOf(recording, () => undefined);
}

function told(recording: RecordingRecord) {
  return subtracksOf(recording).map(({ objectId, changeType, visualRange: { offset, duration }, zPosition }) => {
    const type = Object.entries(TrackChangeType).find(([, value]) => value === changeType.value)![0];
    return `${objectId} ${type} ${offset}+${duration} on ${zPosition}`;
  });
}

test('the strokes of a word share one subtrack, and older objects appear only when they change', () => {
  expect(told(lesson)).toEqual([
    'word Draw 10+50 on 0',
    'word Move 200+50 on 0',
    'old Move 200+50 on 1',
    'other Draw 220+10 on 2',
  ]);
});

test('a subtrack can be split between two strokes, and one half deleted', () => {
  const board = new EditedBoard(lesson);
  expect(board.edit((it) => splitStretch(it, subtracksOf(it)[0]!.stretch, 5))).toBe(false);
  board.edit((it) => splitStretch(it, subtracksOf(it)[0]!.stretch, 35));
  expect(told(board.recording!).slice(0, 2)).toEqual(['word Draw 10+30 on 0', 'word Draw 50+10 on 0']);
  board.edit((it) => removeStretch(it, subtracksOf(it)[0]!.stretch));
  expect(told(board.recording!)).toEqual([
    'word Draw 50+10 on 0',
    'word Move 200+50 on 0',
    'old Move 200+50 on 1',
    'other Draw 220+10 on 2',
  ]);
  // The removed strokes have no move any more.
  const { changes } = timelineOf(board.recording!).events.at(-2)!;
  expect(changes.map((change) => (change as { id: string }).id)).toEqual(['rd', 'old']);
  board.history.undo();
  board.history.undo();
  expect(told(board.recording!)).toEqual(told(lesson));
});

test('two subtracks can swap their rows', () => {
  const board = new EditedBoard(lesson);
  board.edit((it) => {
    const [, word, old] = subtracksOf(it);
    return [...moveTo(it, word!, 1), ...moveTo(it, old!, 0)];
  });
  expect(told(board.recording!).slice(1)).toEqual([
    'word Move 200+50 on 1',
    'old Move 200+50 on 0',
    'other Draw 220+10 on 2',
  ]);
});

test('a change that continues across a cut stays one subtrack', () => {
  const board = new EditedBoard(lesson);
  board.edit((it) => removeTime(it, { offset: 55, duration: 170 }));
  expect(told(board.recording!)).toEqual([
    'word Draw 10+45 on 0',
    'word Move 55+25 on 0',
    'old Move 55+25 on 1',
    'other Draw 55+5 on 2',
  ]);
  board.edit((it) => removeTimeAndEvents(it, { offset: 0, duration: 20 }));
  expect(told(board.recording!).slice(0, 1)).toEqual(['word Draw 10+25 on 0']);
});

/** The strokes are equally long, so at an even speed all take the same time. */
const hesitant = recordingOf(600, [
  { frame: 40, duration: 10, changes: [stroke('a')] },
  { frame: 55, duration: 40, changes: [stroke('b')] },
  { frame: 300, duration: 10, changes: [stroke('c')] },
  { frame: 315, duration: 5, changes: [stroke('d')] },
  { frame: 330, duration: 10, changes: [setAlpha('a', 0.5)] },
]);

test('without a voice, smoothing gives strokes an even speed and short pauses between them', () => {
  const board = new EditedBoard(hesitant);
  const before = picturesOf(hesitant).at(-1);
  board.edit((it) => smooth(it, { offset: 0, duration: 600 }, []));
  const { events, framesCount } = timelineOf(board.recording!);
  expect(events.map(({ frame, duration }) => [frame, duration])).toEqual([
    [10, 10],
    [30, 10],
    [50, 10],
    [70, 10],
    [90, 10],
  ]);
  expect([framesCount, picturesOf(board.recording!).at(-1)]).toEqual([110, before]);
  // Smoothing again changes nothing.
  expect(board.edit((it) => smooth(it, { offset: 0, duration: framesCount }, []))).toBe(false);
});

test('with a voice, smoothing shortens only silent pauses, and drawing stays in time with speech', () => {
  const file = 'd41d8cd98f00b204e9800998ecf8427e';
  const spoken = { ...hesitant, sounds: { voice: { frame: 0, duration: 600, file, offset: 0 } } };
  const board = new EditedBoard(spoken);
  board.edit((it) => smooth(it, { offset: 100, duration: 500 }, [{ offset: 150, duration: 50 }]));
  const { events, framesCount } = timelineOf(board.recording!);
  // Each silent pause of 50, 100 or 260 frames is shortened to 15.
  expect(events.map(({ frame }) => frame)).toEqual([40, 55, 180, 195, 210]);
  expect(framesCount).toBe(235);
});
