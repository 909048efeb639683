/*
 * Lays out the scrolling timeline and keeps its scroll position in step with the playhead and the
 * scale. The scroller element is created by the caller's ref and shared by the hooks below, which
 * read its scroll position to choose the tiles and write to it to follow the playhead or to zoom.
 * On a change of scale, the layout effect corrects the scroll position before the passive effects
 * measure it.
 */
import { type RefObject, useEffect, useLayoutEffect, useRef, useState } from 'react';
import { useBoard } from '../board/index.ts';
import { Playhead } from './playhead.tsx';
import { RangeMark } from './range-mark.tsx';
import { TimelineTile, tileWidth } from './timeline-tile.tsx';
import { TrackHeads } from './track-heads.tsx';
import { frameAt, timelineHeight, widthOf, xOf } from './track-layout.ts';
import { TrackList } from './track-list.tsx';
import { useTimelinePointers } from './use-timeline-pointers.ts';

/** The timeline of the whole recording. It runs from left to right in every language, as on every player. */
export function Timeline({ scroller }: { scroller: RefObject<HTMLDivElement | null> }) {
  const { state: scale } = useBoard(({ tracks }) => tracks.editorScale);
  const { state: framesCount } = useBoard(({ recording }) => recording.framesCount);
  const hands = useTimelinePointers(scroller);
  const tiles = useVisibleTiles(scroller, scale);
  useFollowedPlayhead(scroller);
  useSteadyZoom(scroller, scale);
  return (
    <div className="TrackLine" dir="ltr">
      <TrackHeads />
      <div className="TrackWindow">
        <div ref={scroller} className="TrackScroller" {...hands}>
          <div className="TrackContent" style={{ width: widthOf(framesCount, scale), height: timelineHeight }}>
            {tiles.map((index) => (
              <TimelineTile key={index} index={index} />
            ))}
            <div className="TrackRuler" />
            <RangeMark />
            <Playhead />
          </div>
        </div>
        <TrackList track="canvas" scroller={scroller} />
        <TrackList track="audio" scroller={scroller} />
      </div>
    </div>
  );
}

/** The indexes of the tiles in view, and of one more on each side. */
function useVisibleTiles(scroller: RefObject<HTMLDivElement | null>, scale: number): number[] {
  const [[first, last], setEnds] = useState([0, 1]);
  // biome-ignore lint/correctness/useExhaustiveDependencies: another scale moves everything
  useEffect(() => {
    const element = scroller.current!;
    const look = () => {
      // With tiles of 1024 pixels, a view 1000 wide that is scrolled to 3000 gives 2 - 1 = 1 and 3
      // + 1 = 4, so tiles 1 to 4 are rendered.
      const from = Math.max(0, Math.floor(element.scrollLeft / tileWidth) - 1);
      const until = Math.floor((element.scrollLeft + element.clientWidth) / tileWidth) + 1;
      // Returning the same array lets React skip the update, so most scroll events cause no new
      // tiles to be rendered.
      setEnds((ends) => (ends[0] === from && ends[1] === until ? ends : [from, until]));
    };
    look();
    const sizes = new ResizeObserver(look);
    sizes.observe(element);
    element.addEventListener('scroll', look, { passive: true });
    return () => {
      sizes.disconnect();
      element.removeEventListener('scroll', look);
    };
  }, [scale]);
  // Both ends are included, hence the + 1.
  return Array.from({ length: last! - first! + 1 }, (_, index) => first! + index);
}

/** Scrolls when the playhead leaves the view. */
function useFollowedPlayhead(scroller: RefObject<HTMLDivElement | null>): void {
  const { board, state: frame } = useBoard(({ tracks }) => tracks.editorFrameLocation);
  useEffect(() => {
    const element = scroller.current!;
    // The scale is read from the sdk and isn't a dependency, so zooming alone never makes the view
    // jump to the playhead.
    const x = xOf(frame, board.sdk.tracks.editorScale);
    const isSeen = x >= element.scrollLeft && x <= element.scrollLeft + element.clientWidth;
    // The playhead lands an eighth of the width from the left edge, 100 pixels in a view of 800,
    // which leaves room ahead during playback.
    if (!isSeen) element.scrollLeft = x - element.clientWidth / 8;
  }, [frame, board, scroller]);
}

/** Keeps the playhead in place while zooming or, if it isn't in view, the middle. */
function useSteadyZoom(scroller: RefObject<HTMLDivElement | null>, scale: number): void {
  const { board } = useBoard(() => undefined);
  const before = useRef(scale);
  // This must be a layout effect: the content already has its new width, but nothing has been
  // painted yet, so no frame shows the old scroll position.
  useLayoutEffect(() => {
    const element = scroller.current!;
    const last = before.current;
    before.current = scale;
    if (last === scale) return;
    const playhead = xOf(board.sdk.tracks.editorFrameLocation, last) - element.scrollLeft;
    const still = playhead >= 0 && playhead <= element.clientWidth ? playhead : element.clientWidth / 2;
    // Finds the frame at the still point with the old scale and scrolls until it is there again.
    // Scrolled to 200 with the playhead 100 into the view, a change from 2 to 3 keeps frame 143:
    // 14 + 143 * 3 - 100 = 343.
    element.scrollLeft = xOf(frameAt(element.scrollLeft + still, last), scale) - still;
  }, [scale, board, scroller]);
}
