import { useStore } from 'zustand';
import { createStore } from 'zustand/vanilla';
import { boardStore } from '../board/index.ts';

interface RecordingMoment {
  readonly isRecording: boolean;
  readonly slide: string;
  /** The place in the slide's own recording (seconds). */
  readonly time: number;
}

interface RecordingClock extends RecordingMoment {
  /** Difference between the whole lesson's time and that of the slide's own recording (seconds). */
  readonly ahead: number;
  /** Whether the teacher has just turned to another slide, and the time of its recording isn't known yet. */
  readonly isTurning: boolean;
}

const stopped: RecordingClock = { isRecording: false, slide: '', time: 0, ahead: 0, isTurning: false };

/**
 * Each slide has a recording of its own. The clock goes on while the teacher turns to another slide, because for her it
 * is one lesson.
 */
export function advanceClock(clock: RecordingClock, now: RecordingMoment): RecordingClock {
  if (!now.isRecording) return stopped;
  if (!clock.isRecording) return { ...stopped, ...now };
  const isTurning = clock.isTurning || now.slide !== clock.slide;
  if (!isTurning || now.time === clock.time) return { ...clock, ...now, isTurning };
  return { ...now, ahead: clock.ahead + clock.time - now.time, isTurning: false };
}

const clockStore = createStore(() => stopped);

boardStore.subscribe(({ recording, slides }) => {
  const { isRecording, currentTimeInSeconds: time } = recording;
  clockStore.setState((clock) => advanceClock(clock, { isRecording, slide: slides.currentId, time }));
});

/** The time since a recording began, in seconds. */
export function useRecordingTime(): number {
  return useStore(clockStore, ({ time, ahead }) => time + ahead);
}
