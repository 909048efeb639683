import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import type { Notifications } from '../api/notifications.ts';
import type { ObjectRecord, RecordingRecord, StrokeRecord, SweptWipe } from '../records/index.ts';
import { recordingId } from '../records/index.ts';
import { RecordingMode, RecordingStatus } from '../vocabulary.ts';
import { beginLessons, Lesson, wait } from './lesson.fixture.ts';
import { TrackEditor } from './track-editor.ts';
import { Tracks } from './tracks.ts';
import { Waveforms } from './waveforms.ts';

beforeEach(beginLessons);

function makeTrackEditor({ project, recording }: Lesson) {
  const notifications = { send: () => {} } as unknown as Notifications;
  const waveforms = new Waveforms(project.files);
  const tracks = new Tracks(project, notifications, waveforms);
  return new TrackEditor(project, notifications, { tracks, playhead: recording, waveforms });
}

afterEach(() => {
  vi.useRealTimers();
});

test('each frame of a recording shows the slide as it was then, and playback doesn’t change the slide', async () => {
  const lesson = new Lesson();
  const { recording, project } = lesson;
  const seen = new Map<number, ObjectRecord[]>();
  const remember = async () => {
    seen.set(recording.currentFrameIndex, lesson.shown());
    await wait(200);
  };
  const old = await lesson.draw(50);
  await recording.startRecording();
  await wait(200);
  await remember();
  const one = await lesson.draw(200);
  await remember();
  await lesson.draw(400);
  await remember();
  await lesson.erase(200, 100, 500);
  await remember();
  await lesson.move(one, 300);
  await remember();
  project.history.undo();
  await remember();
  project.run([{ type: 'remove', id: old }]);
  await remember();
  project.history.undo();
  await remember();
  await recording.stopRecording();
  const after = lesson.shown();
  const { framesCount } = recording;
  expect(framesCount).toBeGreaterThan(140);
  for (const [frame, objects] of [...seen].toReversed()) {
    await recording.seekToFrame(frame);
    expect(lesson.shown(), `frame ${frame}`).toEqual(objects);
  }
  expect(lesson.project.document.objects(project.slides.currentId)).toEqual(after);
  await recording.seekToFrame(framesCount - 1);
  expect(lesson.shown()).toEqual(after);
});

test('a recording replays drawing, erasing and moving gradually', async () => {
  const lesson = new Lesson();
  const { recording } = lesson;
  await recording.startRecording();
  await wait(1000);
  const line = await lesson.draw(200);
  await wait(1000);
  await lesson.erase(200, 180, 220);
  await wait(1000);
  await lesson.move(line, 300);
  await wait(1000);
  await recording.stopRecording();
  const lineAt = async (seconds: number) => {
    await recording.seekToFrame(Math.round(seconds * 30));
    return lesson.shown()[0] as StrokeRecord | undefined;
  };
  expect(await lineAt(0.9)).toBeUndefined();
  const half = (await lineAt(1.5))!.samples.length / 4;
  expect(half).toBeGreaterThanOrEqual(10);
  expect(half).toBeLessThanOrEqual(12);
  expect((await lineAt(2.9))!.wipes).toBeUndefined();
  const [wipe] = Object.values((await lineAt(3.3))!.wipes!);
  expect((wipe as SweptWipe).way.length).toBeLessThan(20);
  const [, , , , x] = (await lineAt(4.8))!.transform!;
  expect(x).toBeGreaterThan(100);
  expect(x).toBeLessThan(200);
});

test('drawing during playback shows the slide as it is now, and recording continues at the end', async () => {
  const lesson = new Lesson();
  const { recording } = lesson;
  await recording.startRecording();
  await lesson.draw(100);
  await recording.stopRecording();
  const { framesCount } = recording;
  await recording.seekToFrame(5);
  await recording.play();
  expect(recording.state.value).toBe(RecordingStatus.Playing);
  await lesson.draw(200);
  expect(recording.state.value).toBe(RecordingStatus.Pause);
  expect(lesson.shown()).toHaveLength(2);
  await recording.startRecording();
  await wait(500);
  await recording.stopRecording();
  expect(recording.framesCount).toBeGreaterThan(framesCount);
  await recording.seekToFrame(framesCount - 2);
  expect(lesson.shown()).toHaveLength(1);
  await recording.seekToFrame(framesCount + 2);
  expect(lesson.shown()).toHaveLength(2);
});

test.each([
  ['keeps the old drawings in Mix mode', RecordingMode.Mix, 4],
  ['deletes the old drawings in Overwrite mode, on the slide too', RecordingMode.Overwrite, 3],
  ['moves the old drawings to a later time in Insert mode', RecordingMode.Insert, 4],
])('recording again in the middle %s', async (_, mode, left) => {
  const lesson = new Lesson();
  const { recording } = lesson;
  await recording.startRecording();
  for (const x of [100, 200, 300]) {
    await lesson.draw(x);
    await wait(200);
  }
  await recording.stopRecording();
  const { framesCount } = recording;
  recording.setMode({ value: mode });
  // At this frame the second line begins.
  await recording.seekToFrame(33);
  expect(lesson.shown().length).toBeLessThanOrEqual(1);
  await recording.startRecording();
  const added = await lesson.draw(700);
  await recording.stopRecording();
  expect(lesson.ids()).toHaveLength(left);
  expect(recording.framesCount).toBe(framesCount + (mode === RecordingMode.Insert ? 31 : 0));
  await recording.seekToFrame(61);
  const middle = lesson.shown().map(({ id }) => id);
  expect(middle).toContain(added);
  await recording.seekToFrame(recording.framesCount - 2);
  expect(lesson.shown()).toHaveLength(left);
});

test('leaving a slide during playback doesn’t apply the recorded view to another slide', async () => {
  const lesson = new Lesson();
  const { recording, project } = lesson;
  const camera = { x: 400, y: 200, width: 400, height: 225 };
  project.slides.add(1);
  project.run([{ type: 'set', id: project.slides.currentId, field: 'camera', value: camera }]);
  await recording.startRecording();
  await wait(2000);
  await recording.stopRecording();
  const own = { x: 100, y: 50, zoom: 1.5 };
  project.views.look(own);
  await recording.seekToFrame(10);
  await recording.play();
  expect(project.board.view).toMatchObject({ x: 400, y: 200, zoom: 2 });
  project.slides.changeTo(1);
  expect(project.board.view).toEqual({ x: 0, y: 0, zoom: 1 });
  project.slides.changeTo(0);
  expect(project.board.view).toEqual(own);
});

test('recording continues on the next slide, and deleting a slide deletes its recording', async () => {
  const lesson = new Lesson();
  const { recording, project } = lesson;
  await recording.startRecording();
  await lesson.draw(100);
  project.slides.add(1);
  const states = new Set<RecordingStatus>();
  recording.subscribe(() => states.add(recording.state.value));
  project.slides.changeTo(1);
  expect([...states]).toEqual([RecordingStatus.Recording]);
  await lesson.draw(200);
  await recording.stopRecording();
  expect(recording.framesCountInProject()).toBeGreaterThan(60);
  expect(recording.framesCount).toBeLessThan(35);
  const { id } = lesson.record;
  project.slides.remove([project.slides.currentId]);
  expect(project.document.record(id)).toBeUndefined();
  project.history.undo();
  expect(project.document.record(id)).toBeDefined();
});

test('a slide that is recorded again after its recording was deleted shows nothing of the old one', async () => {
  const lesson = new Lesson();
  const { recording, project } = lesson;
  const record = async (x: number) => {
    await recording.startRecording();
    const line = await lesson.draw(x);
    await recording.stopRecording();
    return line;
  };
  project.run([await record(200), lesson.record.id].map((id) => ({ type: 'remove', id })));
  const line = await record(400);
  await recording.seekToFrame(recording.framesCount - 1);
  expect(lesson.shown().map(({ id }) => id)).toEqual([line]);
  expect(Object.values(lesson.record.events).filter(({ isGiven }) => !isGiven)).toHaveLength(1);
});

test('a board that becomes read-only gets no more steps, even while the user is drawing and recording', async () => {
  const lesson = new Lesson();
  const { recording, project } = lesson;
  await recording.startRecording();
  await lesson.draw(100);
  const unfinished = lesson.draw(200);
  await wait(300);
  const steps = vi.fn();
  project.document.subscribe(steps);
  project.isReadonly = true;
  expect(recording.state.value).toBe(RecordingStatus.Pause);
  await unfinished;
  expect(steps).not.toHaveBeenCalled();
});

test('undo and redo don’t remove a slide that has been recorded in the meantime', async () => {
  const { project, recording } = new Lesson();
  const { slides, history } = project;
  const speak = async () => {
    await recording.startRecording();
    await wait(1000);
    await recording.stopRecording();
  };
  const added = slides.add(1)!;
  slides.changeTo(1);
  await speak();
  history.undo();
  expect(slides.currentId).toBe(added);
  slides.duplicate([added]);
  history.undo();
  expect(slides.all).toHaveLength(2);
  slides.remove([added]);
  history.undo();
  slides.changeTo(1);
  await speak();
  history.redo();
  expect(slides.currentId).toBe(added);
});

test('a copied slide gets its own copy of the recording', async () => {
  const lesson = new Lesson();
  const { project, recording } = lesson;
  await recording.startRecording();
  const drawn = await lesson.draw(100);
  const rubbed = await lesson.draw(300);
  project.run([{ type: 'remove', id: rubbed }]);
  await lesson.move(drawn, 200);
  await recording.stopRecording();
  const pictures = async () => {
    const frames = [];
    for (let frame = 0; frame < recording.framesCount; frame += 5) {
      await recording.seekToFrame(frame);
      frames.push(lesson.shown().map(({ id: _, slide: __, ...look }) => look));
    }
    return frames;
  };
  const first = await pictures();
  const ids = new Set([...lesson.ids(), rubbed]);
  project.slides.duplicate([project.slides.currentId]);
  project.slides.changeTo(1);
  expect(await pictures()).toEqual(first);
  expect(JSON.stringify(lesson.record)).not.toMatch(new RegExp([...ids].join('|')));
});

test('deleting recorded time with its drawings also removes them from the slide, until undo', async () => {
  const lesson = new Lesson();
  const { project, recording } = lesson;
  const before = await lesson.draw(50);
  const trackEditor = makeTrackEditor(lesson);
  await recording.startRecording();
  const drawn = [await lesson.draw(100), await lesson.draw(200), await lesson.draw(300)];
  await recording.stopRecording();
  await recording.seekToFrame(20);
  expect(trackEditor.deleteIn({ offset: 28, duration: 20 }, true)).toBe(true);
  expect(recording.currentFrameIndex).toBe(20);
  expect(lesson.ids()).toEqual([before, drawn[0], drawn[2]]);
  await wait(0);
  expect(trackEditor.deleteToTheEnd()).toBe(true);
  expect(lesson.ids()).toEqual([before, drawn[0]]);
  project.history.undo();
  project.history.undo();
  expect(lesson.ids()).toEqual([before, ...drawn]);
  trackEditor.deleteIn({ offset: 0, duration: recording.framesCount }, true);
  expect(lesson.ids()).toEqual([before]);
});

test.each([
  ['unfinished voice data is removed when a board is opened', false, []],
  ['unfinished voice data on a shared board is kept, as another user may be recording it', true, ['piece']],
])('%s', async (_, isShared, left) => {
  const lesson = new Lesson();
  const { project } = lesson;
  project.isShared = isShared;
  const slide = project.slides.currentId;
  const record: RecordingRecord = {
    ...{ kind: 'recording', id: recordingId(slide), slide, framesPerSecond: 30, clips: [], events: {}, sounds: {} },
    speech: { piece: { sound: 'sound', frame: 0, data: 'bm8gc291bmQ=' } },
  };
  project.document.receive({ time: 1, author: 'other', changes: [{ type: 'put', record }] });
  if (!isShared) await expect.poll(() => lesson.record.speech).toEqual({});
  await wait(1000);
  expect(Object.keys(lesson.record.speech!)).toEqual(left);
});
