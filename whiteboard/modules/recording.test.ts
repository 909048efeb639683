import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { RecordingMode, RecordingStatus } from '#platform/engine';
import { beginLessons, Lesson, wait } from '../../platform/engine/recording/lesson.fixture.ts';
import type { ModuleOptions } from './domain-module.ts';
import { defaultRecordingState, RecordingModule, type RecordingState } from './recording.ts';

beforeEach(beginLessons);

afterEach(() => {
  vi.useRealTimers();
});

/** Opens the module with a recorded lesson, and notes the limits that the host is told of. */
function open({ isParticipant = false } = {}) {
  const module = new RecordingModule();
  const lesson = new Lesson((domain, type, value) =>
    module.internal.notify({ domain: { value: domain }, type, value }),
  );
  const limits: unknown[] = [];
  const states: RecordingState[] = [];
  module.internal.initialize({
    context: { recording: lesson.recording, collaboration: { isOn: isParticipant, isHost: !isParticipant } },
    sdk: { options: { onNotification: ({ value }: { value: unknown }) => limits.push(value) } },
    onChange: (state: RecordingState) => states.push(state),
  } as unknown as ModuleOptions<never, RecordingState>);
  return { module, lesson, limits, state: () => states.at(-1)! };
}

const told = { recordingLimitInSeconds: 2 };
const times = { framesPerSecond: 30, frameDurationInSeconds: 1 / 30 };

test('a recording can begin at once, and the playhead is never below the first frame', async () => {
  const { module, limits, state } = open();
  expect(state()).toEqual({ ...defaultRecordingState, ...module.actionsState, ...times });
  module.setRecordingLimitInSeconds(0);
  expect(module.getMaxFrameIndexInRecordingLimit()).toBe(0);
  module.setRecordingLimitInSeconds(Number.MAX_SAFE_INTEGER);
  await module.startRecording();
  expect(limits).toEqual([]);
  expect(state().isRecording).toBe(true);
});

test('recording ends at the limit, and begins again only where there is room', async () => {
  const { module, limits, state } = open();
  module.setRecordingLimitInSeconds(2);
  await module.startRecording();
  await wait(5000);
  expect(state()).toMatchObject({ isRecording: false, framesCount: 60, durationInSeconds: 2 });
  expect(limits).toEqual([told]);
  module.setMode(RecordingMode.Insert);
  await module.seekToFrame(20);
  await module.startRecording();
  expect(limits).toEqual([told, told]);
  expect(state().isRecording).toBe(false);
});

test('playing ends at a limit that was set later, and begins anew from there', async () => {
  const { module, limits, state } = open();
  await module.startRecording();
  await wait(5000);
  await module.stopRecording();
  await module.seekToFrame(100);
  module.setRecordingLimitInSeconds(2);
  expect(state().currentFrameIndex).toBe(60);
  expect(state()).toMatchObject({ canSeekToStart: true, canSeekToEnd: false });
  await module.play();
  expect(state()).toMatchObject({ status: RecordingStatus.Playing, currentFrameIndex: 0 });
  await wait(3000);
  expect(state()).toMatchObject({ status: RecordingStatus.Pause, currentFrameIndex: 60 });
  expect(limits).toEqual([told]);
  await module.seekToFrame(90);
  expect(state().currentFrameIndex).toBe(60);
});

test('a slide whose recording is longer than the limit shows what is drawn on it', async () => {
  const { module, lesson } = open();
  await module.startRecording();
  await wait(5000);
  await module.stopRecording();
  module.setRecordingLimitInSeconds(2);
  expect(lesson.shown()).toEqual([]);
  await module.seekToFrame(100);
  expect(module.currentFrameIndex).toBe(60);
  const line = await lesson.draw(100);
  expect(lesson.shown().map(({ id }) => id)).toEqual([line]);
});

test('who takes part in somebody else’s board is held back by no limit', async () => {
  const { module, limits, state } = open({ isParticipant: true });
  module.setRecordingLimitInSeconds(2);
  await module.startRecording();
  await wait(5000);
  expect(state().isRecording).toBe(true);
  expect(limits).toEqual([]);
});

test('a muted microphone is silent, whoever says otherwise', async () => {
  const { module, state } = open();
  module.setUserSpeaking(true);
  module.setMicrophoneVolume(0.7);
  expect(state()).toMatchObject({ isUserSpeaking: true, microphoneVolume: 0.7 });
  await module.mute();
  module.setUserSpeaking(true);
  expect(state()).toMatchObject({ isMuted: true, isUserSpeaking: false, microphoneVolume: 0 });
});
