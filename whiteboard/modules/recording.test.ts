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

test('a recording can start with the highest limit, and a limit of 0 allows only the first frame', async () => {
  const { module, limits, state } = open();
  expect(state()).toEqual({ ...defaultRecordingState, ...module.actionsState, ...times });
  module.setRecordingLimitInSeconds(0);
  expect(module.getMaxFrameIndexInRecordingLimit()).toBe(0);
  module.setRecordingLimitInSeconds(Number.MAX_SAFE_INTEGER);
  await module.startRecording();
  expect(limits).toEqual([]);
  expect(state().isRecording).toBe(true);
});

test('recording stops at the time limit, and can’t start again once the limit is reached', async () => {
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

test('playback stops at a limit that was set later, and starts again from the first frame', async () => {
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

test('new drawings appear on a slide whose recording is longer than the limit', async () => {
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

test('the recording limit doesn’t apply to guests on a shared board', async () => {
  const { module, limits, state } = open({ isParticipant: true });
  module.setRecordingLimitInSeconds(2);
  await module.startRecording();
  await wait(5000);
  expect(state().isRecording).toBe(true);
  expect(limits).toEqual([]);
});

test('a muted microphone reports no speech and no volume', async () => {
  const { module, state } = open();
  module.setUserSpeaking(true);
  module.setMicrophoneVolume(0.7);
  expect(state()).toMatchObject({ isUserSpeaking: true, microphoneVolume: 0.7 });
  await module.mute();
  module.setUserSpeaking(true);
  expect(state()).toMatchObject({ isMuted: true, isUserSpeaking: false, microphoneVolume: 0 });
});
