import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { NotificationDomain, RecordingNotification, RecordingStatus, TracksNotification } from '#platform/engine';
import { isFrameInSubtrack, type Subtrack, toEngineSubtrack, toSubtracks } from './subtrack.ts';
import { defaultTracksState, TracksModule, type TracksState } from './tracks.ts';

beforeEach(() => void vi.useFakeTimers());
afterEach(() => void vi.useRealTimers());

const voice = {
  id: 'voice',
  objectId: 'sound',
  zPosition: 0,
  visualRange: { offset: 50, duration: 20 },
  actualRange: { offset: 0, duration: 20 },
  objectType: { value: 'RZAudioGraphicObject' as const },
  changeType: { value: 7 as const },
  internalChangeType: 'other',
  color: { red: 0, green: 0, blue: 0, alpha: 255 },
};

/**
 * Opens the module with an engine that allows everything, and a recording of 400 frames, 300 of which are within the
 * limit.
 */
function open() {
  const recording = {
    currentFrameIndex: 40,
    framesCount: 400,
    state: RecordingStatus.Pause as RecordingStatus,
    getMaxFrameIndexInRecordingLimit: () => 300,
    seekToFrame: vi.fn(async (frame: number) => {
      recording.currentFrameIndex = frame;
    }),
    startSeeking: vi.fn(),
    endSeeking: vi.fn(),
  };
  const yes = vi.fn(() => true);
  const trackEditor = {
    canEdit: true,
    canDelete: yes,
    canSpeedUp: yes,
    canSmooth: yes,
    canSplitSubtrack: yes,
    canDeleteSubtrack: yes,
    canFadeAudioInSubtrack: yes,
    deleteSubtrack: yes,
  };
  const tracks = {
    canvasSubtracks: [] as object[],
    audioSubtracks: [voice],
    rateMarkers: [],
    needsUpdate: true,
    updateIfNeeded: vi.fn(() => ({ resetScale: true, updateContentOffset: true, scope: { value: 1 } })),
    waveformFor: vi.fn(async () => [0.5, -0.5]),
  };
  const editor = { activeObject: { uniqueId: 'sound' }, deactivateCurrentObject: vi.fn() };
  const onChange = vi.fn<(state: TracksState, previous: TracksState) => void>();
  const module = new TracksModule();
  const sdk = { recording, editor };
  module.internal.initialize({ sdk, context: { tracks, trackEditor }, onChange } as never);
  const notify = (domain: number, type: number) => module.internal.notify({ domain: { value: domain }, type } as never);
  return { module, recording, tracks, editor, onChange, notify, state: () => onChange.mock.lastCall![0] };
}

test('the host gets the first state at once, with the defaults as the previous state', () => {
  const { onChange } = open();
  expect(onChange).toHaveBeenCalledTimes(1);
  expect(onChange.mock.lastCall).toEqual([
    expect.objectContaining({ canEdit: true, editorScale: 0.6, editorFrameLocation: 0 }),
    defaultTracksState,
  ]);
});

test('the scale stays within its limits', () => {
  const { module } = open();
  module.updateEditorScaleFromDelta(2);
  expect(module.editorScale).toBe(1.2);
  module.setEditorScale(5);
  expect(module.editorScale).toBe(2);
  module.setEditorScale(0);
  expect(module.editorScale).toBe(0.01);
});

test('the playhead stays within the limit, and seeks only whole frames and never during playback', () => {
  const { module, recording } = open();
  module.setEditorFrameLocation(-3);
  module.setEditorFrameLocation(20.7);
  module.setEditorFrameLocation(20.2);
  module.setEditorFrameLocation(350);
  expect(module.editorFrameLocation).toBe(300);
  recording.state = RecordingStatus.Playing;
  module.setEditorFrameLocation(100);
  expect(recording.seekToFrame.mock.calls).toEqual([[0], [20], [300]]);
});

test('the playhead follows the pointer, and seeking ends once the pointer is still', () => {
  const { module, recording, notify } = open();
  module.startEditorSelection();
  for (const frame of [30, 28, 25]) {
    module.seekEditorToFrameLocation(frame);
    recording.currentFrameIndex = 40;
    notify(NotificationDomain.Recording, RecordingNotification.DidChangeCurrentFrameIndex);
    expect(module.editorFrameLocation).toBe(frame);
    vi.advanceTimersByTime(100);
  }
  expect([recording.startSeeking.mock.calls.length, recording.endSeeking.mock.calls.length]).toEqual([1, 0]);
  vi.advanceTimersByTime(100);
  expect(recording.endSeeking).toHaveBeenCalledTimes(1);
  expect(module.editorSelectedRange).toEqual({
    startFrame: 40,
    endFrame: 25,
    range: { offset: 25, duration: 15 },
    canDelete: true,
    canSpeedUp: true,
    canSmooth: true,
  });
});

test('a selected subtrack reports its possible actions, and is deselected when it is deleted', () => {
  const { module, recording, editor } = open();
  const [subtrack] = module.audioSubtracks as [Subtrack];
  module.startEditorSelection();
  module.setEditorSelectedSubtrack(subtrack);
  expect(module.editorSelectedRange).toBeUndefined();
  expect(module.editorSelectedSubtrack).toMatchObject({ canSplit: false, canDelete: true, canFadeAudioIn: true });
  recording.currentFrameIndex = 60;
  module.setEditorSelectedSubtrack(subtrack);
  expect(module.editorSelectedSubtrack).toMatchObject({ canSplit: true, overlapsCurrentFrame: true });
  expect(module.deleteEditorActiveSubtrack()).toBe(true);
  expect(editor.deactivateCurrentObject).toHaveBeenCalled();
  expect(module.deleteSubtrack({ ...subtrack, trackId: 'gone' })).toBe(false);
});

test('tracks are updated once after several quick changes, and each waveform is fetched once', async () => {
  const { tracks, notify, state, module } = open();
  for (let count = 0; count < 3; count++) notify(NotificationDomain.Tracks, TracksNotification.TracksNeedUpdate);
  expect(state().editorFrameLocation).toBe(40);
  await vi.advanceTimersByTimeAsync(100);
  expect(tracks.updateIfNeeded).toHaveBeenCalledTimes(1);
  expect(state().audioSubtracks).toMatchObject([{ trackId: 'voice', audioWaveformData: [0.5, -0.5] }]);
  // While the host doesn't show the tracks, it is only told that they have changed.
  notify(NotificationDomain.Tracks, TracksNotification.TracksNeedUpdate);
  await vi.advanceTimersByTimeAsync(100);
  expect(tracks.updateIfNeeded).toHaveBeenCalledTimes(1);
  module.setUpdateEditorTracksOnChange(true);
  await vi.advanceTimersByTimeAsync(100);
  expect(tracks.updateIfNeeded).toHaveBeenCalledTimes(2);
  expect(tracks.waveformFor).toHaveBeenCalledTimes(1);
});

test('a range selected right after an edit stays selected', () => {
  const { module, notify } = open();
  notify(NotificationDomain.Tracks, TracksNotification.TracksNeedUpdate);
  module.startEditorSelection();
  vi.advanceTimersByTime(100);
  expect(module.editorSelectedRange).toMatchObject({ startFrame: 40 });
});

test('without an open project, the track editor does nothing', async () => {
  const { module, recording } = open();
  module.seekEditorToFrameLocation(10);
  module.updateEditorTracksIfNeeded();
  module.internal.destroy();
  await vi.advanceTimersByTimeAsync(1000);
  expect(recording.endSeeking).not.toHaveBeenCalled();
  expect([module.deleteToTheEnd(), module.canSmooth({ offset: 0, duration: 1 }), module.audioSubtracks]).toEqual([
    ...[false, false],
    [],
  ]);
});

test('subtracks can be converted from the engine’s format and back', () => {
  const [subtrack] = toSubtracks([voice], true) as [Subtrack];
  expect(subtrack).toMatchObject({
    trackId: 'voice',
    objectType: 'RZAudioGraphicObject',
    changeType: 7,
    isAudio: true,
  });
  expect('lineType' in subtrack).toBe(false);
  expect(toEngineSubtrack(subtrack)).toEqual({ ...voice, internalChangeType: 'none' });
  expect([49, 50, 70, 71].map((frame) => isFrameInSubtrack(subtrack, frame))).toEqual([false, true, true, false]);
});
