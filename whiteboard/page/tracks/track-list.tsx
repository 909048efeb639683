/*
 * Makes the subtracks of one track reachable by keyboard, as a listbox that holds the focus
 * itself. The selection lives in the board's state, shared by both tracks; a key press moves it
 * through the sdk and scrolls the timeline if the start of the new subtrack is out of view.
 */
import { type KeyboardEvent, type RefObject, useId } from 'react';
import { useFormatter } from '#i18n/whiteboard';
import { useBoard } from '../board/index.ts';
import { tracks as places, type TrackName, xOf } from './track-layout.ts';
import { useTrackTexts } from './use-track-texts.ts';

interface TrackListProps {
  track: TrackName;
  scroller: RefObject<HTMLDivElement | null>;
}

const labels = { canvas: 'tracks.canvas', audio: 'tracks.audio' } as const;
const steps: Readonly<Record<string, number>> = {
  ArrowRight: 1,
  ArrowDown: 1,
  ArrowLeft: -1,
  ArrowUp: -1,
  Home: Number.NEGATIVE_INFINITY,
  End: Number.POSITIVE_INFINITY,
};

/**
 * Lets the keyboard select the subtracks of a track one after the other. Only the selected one is rendered, because
 * there may be thousands.
 */
export function TrackList({ track, scroller }: TrackListProps) {
  const { formatMessage } = useFormatter();
  const { nameOf, rangeText } = useTrackTexts();
  // Two of these lists are on the page, so the id that aria-activedescendant refers to must differ
  // between them.
  const id = useId();
  const { board, state } = useBoard(({ tracks }) => tracks);
  const { tracks } = board.sdk;
  const all = track === 'audio' ? state.audioSubtracks : state.canvasSubtracks;
  // This is -1 if nothing is selected or the selected subtrack belongs to the other track, and
  // then there is no chosen one either.
  const at = all.findIndex(({ trackId }) => trackId === state.editorSelectedSubtrack?.subtrack.trackId);
  const chosen = all[at];
  const choose = (index: number) => {
    // Keeps the index within the list: in a list of five, a step on from 4 stays at 4, and the
    // infinite steps of Home and End reach the ends. An empty list gives -1 and so undefined,
    // which is passed on as no selection.
    const subtrack = all[Math.min(all.length - 1, Math.max(0, index))];
    tracks.setEditorSelectedSubtrack(subtrack);
    const element = scroller.current;
    if (!subtrack || !element) return;
    const x = xOf(subtrack.visualRange.offset, state.editorScale);
    const isSeen = x >= element.scrollLeft && x <= element.scrollLeft + element.clientWidth;
    if (!isSeen) element.scrollLeft = x - element.clientWidth / 4;
  };
  const press = (event: KeyboardEvent) => {
    const step = steps[event.key];
    // Without a selection in this track, any of the step keys starts at the first subtrack, even
    // End.
    if (step !== undefined) choose(at < 0 ? 0 : at + step);
    else if (event.key === 'Enter' || event.key === ' ') tracks.seekEditorToFrameLocation(chosen?.visualRange.offset);
    else if (event.key === 'Delete' || event.key === 'Backspace') tracks.deleteEditorActiveSubtrack();
    else if (event.key === 'Escape' && chosen) tracks.setEditorSelectedSubtrack();
    else return;
    // Some of these keys are hotkeys of the board.
    event.preventDefault();
    // Keys that weren't handled have returned before this and still reach the board, such as
    // Escape when nothing is chosen here.
    event.stopPropagation();
  };
  return (
    <div
      role="listbox"
      tabIndex={0}
      className="TrackList"
      aria-label={formatMessage({ id: labels[track] })}
      aria-activedescendant={chosen && id}
      style={places[track]}
      onKeyDown={press}
    >
      {chosen && (
        // biome-ignore lint/a11y/useFocusableInteractive: the list has the focus
        <span id={id} role="option" aria-selected aria-posinset={at + 1} aria-setsize={all.length}>
          {nameOf(chosen)}{' '}
          {rangeText(chosen.visualRange.offset, chosen.visualRange.offset + chosen.visualRange.duration)}
        </span>
      )}
    </div>
  );
}
