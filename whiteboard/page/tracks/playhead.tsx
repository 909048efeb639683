/*
 * Shows the playhead as a slider that the keyboard can move. Its position is computed from the
 * frame and the scale of the editor, and it keeps no state of its own: a key only asks the sdk for
 * another frame, and the new position comes back through the board's state.
 */
import type { KeyboardEvent } from 'react';
import { useFormatter } from '#i18n/whiteboard';
import { useBoard } from '../board/index.ts';
import { xOf } from './track-layout.ts';
import { useTrackTexts } from './use-track-texts.ts';

/** How far each key moves the playhead, in frames or seconds. */
const keys: Readonly<Record<string, { frames?: number; seconds?: number }>> = {
  ArrowRight: { frames: 1 },
  ArrowUp: { frames: 1 },
  ArrowLeft: { frames: -1 },
  ArrowDown: { frames: -1 },
  PageUp: { seconds: 5 },
  PageDown: { seconds: -5 },
  Home: { frames: Number.NEGATIVE_INFINITY },
  End: { frames: Number.POSITIVE_INFINITY },
};

export function Playhead() {
  const { formatMessage } = useFormatter();
  const { rangeText } = useTrackTexts();
  const { board, state: frame } = useBoard(({ tracks }) => tracks.editorFrameLocation);
  const { state: scale } = useBoard(({ tracks }) => tracks.editorScale);
  const { state: framesCount } = useBoard(({ recording }) => recording.framesCount);
  const { tracks, recording } = board.sdk;
  const press = (event: KeyboardEvent) => {
    const key = keys[event.key];
    // Combinations with Ctrl, Meta or Alt are left to the browser and the board. Shift is let
    // through because it changes the step.
    if (!key || event.ctrlKey || event.metaKey || event.altKey) return;
    // Some of these keys are hotkeys of the board.
    event.preventDefault();
    event.stopPropagation();
    // Shift turns a step of one frame into one second, which is 30 frames at 30 frames per second.
    // Page keys ignore it.
    const frames = (key.frames ?? 0) * (event.shiftKey ? recording.framesPerSecond : 1);
    // The frame is rounded down first, so one step right from 45.7 leads to 46. Home and End pass
    // an infinite frame, which isn't limited here.
    tracks.seekEditorToFrameLocation(Math.floor(frame) + frames + (key.seconds ?? 0) * recording.framesPerSecond);
  };
  return (
    <div
      role="slider"
      tabIndex={0}
      className="TrackPlayhead"
      aria-label={formatMessage({ id: 'tracks.playhead' })}
      aria-valuemin={0}
      aria-valuemax={Math.max(0, framesCount - 1)}
      aria-valuenow={Math.floor(frame)}
      aria-valuetext={rangeText(frame, framesCount - 1)}
      style={{ transform: `translateX(${xOf(frame, scale)}px)` }}
      onKeyDown={press}
    />
  );
}
