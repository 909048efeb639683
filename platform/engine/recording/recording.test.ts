import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import type { Notifications } from '../door/notifications.ts';
import { BoardFiles } from '../file/board-files.ts';
import { EraserStroke } from '../ink/eraser-stroke.ts';
import { inkLook } from '../ink/ink.ts';
import { InkStroke } from '../ink/ink-stroke.ts';
import type { Kind } from '../kinds/kind.ts';
import { Kinds } from '../kinds/kinds.ts';
import { stroke } from '../kinds/stroke.ts';
import { runWithoutScreen } from '../no-screen.fixture.ts';
import { Project } from '../project.ts';
import type { ObjectRecord, RecordingRecord, SizedRecord, StrokeRecord, SweptWipe } from '../records/index.ts';
import { recordingId } from '../records/index.ts';
import { firstSettings } from '../settings.ts';
import { move } from '../transform.ts';
import { Values } from '../values.ts';
import { LineInputType, LineType, RecordingMode, RecordingStatus, WhiteboardObjectType } from '../vocabulary.ts';
import { Recording } from './recording.ts';

class PathOfNothing {
  moveTo(): void {}
  lineTo(): void {}
  closePath(): void {}
}

/** A board on which hands work while its clock is turned. */
class Lesson {
  readonly project: Project;
  readonly recording: Recording;

  constructor() {
    const kinds = new Kinds();
    const boundsOf = ({ width, height }: SizedRecord) => ({ left: 0, top: 0, right: width, bottom: height });
    const shape = { kind: 'shape', type: WhiteboardObjectType.Shape, boundsOf, draw: () => {} };
    kinds.register(shape as unknown as Kind<SizedRecord>);
    kinds.register(stroke);
    const failed = (error: unknown) => {
      throw error;
    };
    this.project = new Project({
      name: 'Board',
      size: { width: 1600, height: 900 },
      kinds,
      screen: { canvas: undefined, sizeInPixels: () => ({ width: 800, height: 450 }), pixelRatio: () => 1 },
      settings: new Values({ ...firstSettings, autoGroupDrawings: false }, () => {}),
      files: new BoardFiles(),
      notify: () => {},
      changed: () => this.recording?.refresh(),
      failed,
    });
    this.recording = new Recording(this.project, { send: () => {} } as unknown as Notifications);
  }

  get record(): RecordingRecord {
    return this.project.document.record(recordingId(this.project.slides.currentId)) as RecordingRecord;
  }

  /** Draws a line for a second, from the top to the bottom. */
  async draw(x: number): Promise<string> {
    const before = new Set(this.ids());
    const look = inkLook({ red: 0, green: 0, blue: 0, alpha: 255 }, LineType.Pen, 1);
    const line = new InkStroke(look, { thickness: 4, input: LineInputType.Mouse });
    this.project.strokes.begin('hand', line, this);
    for (let at = 0; at <= 20; at++) {
      line.add(x, 100 + 10 * at, performance.now());
      if (at < 20) await wait(50);
    }
    this.project.strokes.end('hand');
    await settle();
    return this.ids().find((id) => !before.has(id))!;
  }

  async erase(y: number, from: number, to: number): Promise<void> {
    const eraser = new EraserStroke(20);
    this.project.strokes.begin('hand', eraser, this);
    for (let at = 0; at <= 10; at++) {
      eraser.add(from + ((to - from) * at) / 10, y);
      // The board asks it on in every frame.
      for (const _ of eraser.advance(this.project.document.topOrder)) {
        for (const item of this.project.scene.items) eraser.take(item);
      }
      await wait(50);
    }
    this.project.strokes.end('hand');
    await settle();
  }

  async move(id: string, x: number): Promise<void> {
    const { selection } = this.project;
    selection.select([id]);
    selection.begin('move');
    for (let at = 1; at <= 10; at++) {
      selection.transformTo(move((x * at) / 10, 0));
      await wait(50);
    }
    selection.finish();
    selection.deselectAll();
    await settle();
  }

  ids(): string[] {
    return this.project.document.objects(this.project.slides.currentId).map(({ id }) => id);
  }

  /** What the canvas shows. */
  shown(): ObjectRecord[] {
    return this.project.shownScene.items.map(({ record }) => record);
  }
}

async function wait(milliseconds: number): Promise<void> {
  await vi.advanceTimersByTimeAsync(milliseconds);
}

async function settle(): Promise<void> {
  await wait(0);
}

beforeEach(() => {
  vi.useFakeTimers({ toFake: ['setInterval', 'clearInterval', 'setTimeout', 'clearTimeout', 'performance', 'Date'] });
  runWithoutScreen();
  vi.stubGlobal('Path2D', PathOfNothing);
  vi.stubGlobal('window', { addEventListener: () => {}, removeEventListener: () => {} });
});

afterEach(() => {
  vi.useRealTimers();
});

test('every moment of a recording shows what the slide showed then, and the slide itself stays as it is', async () => {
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

test('a line grows, an eraser goes and an object is on its way as they did', async () => {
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

test('what the user does brings the slide back, and recording then goes on at the end', async () => {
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
  ['over it: the old goes on below the new', RecordingMode.Mix, 4],
  ['in its place: the old is gone, from the slide too', RecordingMode.Overwrite, 3],
  ['in between: the old comes later', RecordingMode.Insert, 4],
])('in the middle, %s', async (_, mode, left) => {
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
  // The second line begins just now.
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

test('the next slide is recorded on, and a slide that goes takes its recording along', async () => {
  const lesson = new Lesson();
  const { recording, project } = lesson;
  await recording.startRecording();
  await lesson.draw(100);
  project.slides.add(1);
  project.slides.changeTo(1);
  expect(recording.state.value).toBe(RecordingStatus.Recording);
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
