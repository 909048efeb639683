import { memo, useLayoutEffect, useRef } from 'react';
import { useBoard } from '../board/index.ts';
import { timeText } from '../controls/index.ts';
import { drawTracks } from './draw-tracks.ts';
import { timelineHeight } from './track-layout.ts';
import { useTrackTexts } from './use-track-texts.ts';

/**
 * The timeline is drawn in tiles of this width (style pixels), because a whole lesson would exceed the maximum width of
 * a canvas.
 */
export const tileWidth = 1024;

/** A part of the timeline, drawn on a canvas of its own that scrolls with it. */
export const TimelineTile = memo(function TimelineTile({ index }: { index: number }) {
  const canvas = useRef<HTMLCanvasElement>(null);
  const { nameOf, rateText } = useTrackTexts();
  const { state: canvasSubtracks } = useBoard(({ tracks }) => tracks.canvasSubtracks);
  const { state: audioSubtracks } = useBoard(({ tracks }) => tracks.audioSubtracks);
  const { state: rateMarkers } = useBoard(({ tracks }) => tracks.rateMarkers);
  const { state: scale } = useBoard(({ tracks }) => tracks.editorScale);
  const { state: isCanvasTrackLocked } = useBoard(({ tracks }) => tracks.isCanvasTrackLocked);
  const { state: isAudioTrackLocked } = useBoard(({ tracks }) => tracks.isAudioTrackLocked);
  const { state: selected } = useBoard(({ tracks }) => tracks.editorSelectedSubtrack?.subtrack.trackId);
  const { state: framesCount } = useBoard(({ recording }) => recording.framesCount);
  const { state: framesPerSecond } = useBoard(({ recording }) => recording.framesPerSecond);
  const ratio = window.devicePixelRatio;
  useLayoutEffect(() => {
    const element = canvas.current!;
    const lists = { canvasSubtracks, audioSubtracks, rateMarkers, isCanvasTrackLocked, isAudioTrackLocked };
    const picture = { ...lists, framesCount, framesPerSecond, scale, selected, nameOf, timeText, rateText };
    const draw = () => {
      const context = element.getContext('2d');
      context?.setTransform(ratio, 0, 0, ratio, 0, 0);
      if (context) drawTracks(context, picture, index * tileWidth, tileWidth);
    };
    draw();
    // The canvas is empty after the browser's graphics process has restarted.
    element.addEventListener('contextrestored', draw);
    return () => element.removeEventListener('contextrestored', draw);
  });
  return (
    <canvas
      ref={canvas}
      aria-hidden
      width={tileWidth * ratio}
      height={timelineHeight * ratio}
      style={{ position: 'absolute', left: index * tileWidth, width: tileWidth, height: timelineHeight }}
    />
  );
});
