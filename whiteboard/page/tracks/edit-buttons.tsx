/*
 * Renders the editing buttons of the track editor, in one of three sets chosen by what is
 * selected. The tracks state is read once at the top and handed down as a prop, and its flags
 * decide which buttons are enabled or shown. A press calls the sdk of the board directly; nothing
 * is kept in local state here, so the buttons change only when the tracks state does.
 */
import down from '@mdi/svg/svg/arrow-down.svg';
import range from '@mdi/svg/svg/arrow-expand-horizontal.svg';
import split from '@mdi/svg/svg/arrow-split-vertical.svg';
import up from '@mdi/svg/svg/arrow-up.svg';
import cut from '@mdi/svg/svg/content-cut.svg';
import remove from '@mdi/svg/svg/delete-outline.svg';
import rest from '@mdi/svg/svg/delete-sweep-outline.svg';
import speed from '@mdi/svg/svg/fast-forward.svg';
import deselect from '@mdi/svg/svg/selection-off.svg';
import fade from '@mdi/svg/svg/signal-cellular-3.svg';
import smooth from '@mdi/svg/svg/sine-wave.svg';
import { useFormatter } from '#i18n/whiteboard';
import type { Subtrack, TracksState } from '#whiteboard';
import { useBoard } from '../board/index.ts';
import { BoardButton, type BoardButtonProps, PopupButton } from '../controls/index.ts';
import { RateChoices } from '../recording/rate-choices.tsx';
import { useTrackTexts } from './use-track-texts.ts';

/** The edits for the selected subtrack, or else for the selected range, or else for the playhead's position. */
export function EditButtons() {
  const { state } = useBoard(({ tracks }) => tracks);
  // The subtrack is checked first, so while one is selected the buttons for a range stay hidden,
  // even if a range is set too.
  if (state.editorSelectedSubtrack) return <SubtrackEdits state={state} selected={state.editorSelectedSubtrack} />;
  return state.editorSelectedRange ? <RangeEdits state={state} /> : <PlaceEdits state={state} />;
}

interface EditsProps {
  state: TracksState;
}

/**
 * The props are spread last, so a className given by a caller would replace "small" instead of
 * adding to it.
 */
function EditButton(props: BoardButtonProps) {
  return <BoardButton labelled className="small" {...props} />;
}

function PlaceEdits({ state }: EditsProps) {
  const { formatMessage } = useFormatter();
  // The selector picks nothing because only the board is needed here; the state already arrives as
  // a prop.
  const { tracks } = useBoard(() => undefined).board.sdk;
  return (
    <>
      <EditButton
        label={formatMessage({ id: 'tracks.range' })}
        icon={range}
        disabled={!state.canEdit}
        onPress={() => tracks.toggleEditorSelection()}
      />
      <EditButton
        label={formatMessage({ id: 'tracks.splitHere' })}
        icon={split}
        disabled={!state.canSplitSubtracks}
        onPress={() => tracks.splitSubtracksAtCurrentFrame()}
      />
      <EditButton
        label={formatMessage({ id: 'tracks.fadeIn' })}
        icon={fade}
        disabled={!state.canFadeInSubtracks}
        onPress={() => tracks.fadeInSubtracksAtCurrentFrame()}
      />
      <EditButton
        label={formatMessage({ id: 'tracks.deleteRest' })}
        icon={rest}
        disabled={!state.canDeleteToTheEnd}
        onPress={() => tracks.deleteToTheEnd()}
      />
    </>
  );
}

function RangeEdits({ state }: EditsProps) {
  const { formatMessage } = useFormatter();
  const { tracks, recording } = useBoard(() => undefined).board.sdk;
  const { rangeText } = useTrackTexts();
  // EditButtons renders this only while a range is set. The fallbacks satisfy the nullable type,
  // and without a range they would leave the editing buttons disabled.
  const { startFrame = 0, canDelete = false, canSmooth = false, canSpeedUp = false } = state.editorSelectedRange ?? {};
  // The playhead may stand on either side of the frame where the range began, so the ends are put
  // in order: a start of 120 and a playhead at 45.5 give [45.5, 120]. The comparison must be
  // numeric, as the default sort compares numbers as text.
  const ends = [startFrame, state.editorFrameLocation].sort((one, other) => one - other) as [number, number];
  const isLocked = state.isCanvasTrackLocked || state.isAudioTrackLocked;
  // A falsy result of the deletion ends this early, so the selection and the playhead stay as they
  // were. Otherwise the range is cleared and, if time was cut out, the playhead goes to where the
  // range began. The ends belong to this render, so clearing the selection first doesn't change
  // them.
  const cutOut = (withDrawings: boolean) => {
    if (!tracks.deleteEditorSelectedRange(withDrawings)) return;
    tracks.clearEditorSelection();
    // The playhead can stand between two frames, so an end of 45.5 is rounded down to frame 45.
    // With a locked track no time disappears, and the playhead can stay.
    if (!isLocked) recording.seekToFrame(Math.floor(ends[0]));
  };
  return (
    <>
      <EditButton
        label={formatMessage({ id: 'tracks.endRange' })}
        icon={range}
        chosen
        onPress={() => tracks.toggleEditorSelection()}
      />
      <output className="TrackTime" dir="ltr">
        {rangeText(...ends)}
      </output>
      {/* Time can only be cut out of both tracks. While one is locked, the range of the other is just emptied. */}
      {!isLocked && (
        <EditButton
          label={formatMessage({ id: 'tracks.cutTime' })}
          icon={cut}
          disabled={!canDelete}
          onPress={() => cutOut(false)}
        />
      )}
      <EditButton
        label={formatMessage({ id: isLocked ? 'action.deleteSelection' : 'tracks.cutAll' })}
        icon={remove}
        disabled={!canDelete}
        onPress={() => cutOut(true)}
      />
      <PopupButton
        label={formatMessage({ id: 'recording.rate' })}
        icon={speed}
        labelled
        className="small"
        disabled={!canSpeedUp}
        popup={(close) => (
          <RateChoices
            value={undefined}
            onChoose={(rate) => {
              // The popup is closed right after the rate has been passed on, whatever the sdk
              // returns.
              tracks.speedUpEditorSelectedRange(rate);
              close();
            }}
          />
        )}
      />
      <EditButton
        label={formatMessage({ id: 'tracks.smooth' })}
        icon={smooth}
        disabled={!canSmooth}
        onPress={() => tracks.smoothEditorSelectedRange()}
      />
    </>
  );
}

/**
 * EditButtons has already checked the selection, so it comes in as a prop that can't be null. Its
 * flags apply to this one subtrack, while moving it up or down depends on the canEdit flag of the
 * whole state.
 */
function SubtrackEdits({
  state,
  selected,
}: EditsProps & { selected: NonNullable<TracksState['editorSelectedSubtrack']> }) {
  const { formatMessage } = useFormatter();
  const { tracks } = useBoard(() => undefined).board.sdk;
  const { nameOf, rangeText } = useTrackTexts();
  const { subtrack, canDelete, canSplit, canFadeAudioIn } = selected;
  const { offset, duration } = subtrack.visualRange;
  // Subtracks change places only within their own track, so both the neighbours and the indexes
  // below must come from this one list.
  const all = subtrack.isAudio ? state.audioSubtracks : state.canvasSubtracks;
  // Trades the z position of the selected subtrack with that of a neighbour. The button is
  // disabled if there is no neighbour, which keeps an index of -1 away from the sdk.
  const move = (other: Subtrack | undefined) => {
    // The sdk gets indexes in the list, not ids or z positions. If the selected subtrack is third
    // in the list and its neighbour is first, this gives [2, 0].
    const places = [subtrack, other].map((each) => all.findIndex(({ trackId }) => trackId === each?.trackId));
    if (subtrack.isAudio) tracks.switchAudioZPositionsAt(places[0]!, places[1]!);
    else tracks.switchCanvasZPositionsAt(places[0]!, places[1]!);
  };
  // A higher z position is drawn further up, so a step of 1 looks above. If neither side has a
  // neighbour, both buttons are left out; if just one side has, the other button is disabled.
  const [above, below] = [neighbour(all, subtrack, 1), neighbour(all, subtrack, -1)];
  return (
    <>
      <span className="TrackName">{nameOf(subtrack)}</span>
      <output className="TrackTime" dir="ltr">
        {rangeText(offset, offset + duration)}
      </output>
      <EditButton
        label={formatMessage({ id: 'action.deleteSelection' })}
        icon={remove}
        disabled={!canDelete}
        onPress={() => tracks.deleteEditorActiveSubtrack()}
      />
      <EditButton
        label={formatMessage({ id: 'tracks.splitHere' })}
        icon={split}
        disabled={!canSplit}
        onPress={() => tracks.splitEditorActiveSubtrackAtCurrentFrame()}
      />
      {subtrack.isAudio && (
        <EditButton
          label={formatMessage({ id: 'tracks.fadeIn' })}
          icon={fade}
          disabled={!canFadeAudioIn}
          onPress={() => tracks.fadeInEditorSelectedSubtrack()}
        />
      )}
      {(above || below) && (
        <>
          <BoardButton
            label={formatMessage({ id: 'tracks.up' })}
            icon={up}
            className="small"
            disabled={!state.canEdit || !above}
            onPress={() => move(above)}
          />
          <BoardButton
            label={formatMessage({ id: 'tracks.down' })}
            icon={down}
            className="small"
            disabled={!state.canEdit || !below}
            onPress={() => move(below)}
          />
        </>
      )}
      <BoardButton
        label={formatMessage({ id: 'action.deselectAll' })}
        icon={deselect}
        className="small"
        onPress={() => tracks.setEditorSelectedSubtrack()}
      />
    </>
  );
}

/** The nearest subtrack above or below that overlaps this one in time. */
function neighbour(all: readonly Subtrack[], subtrack: Subtrack, step: 1 | -1): Subtrack | undefined {
  const { offset, duration } = subtrack.visualRange;
  // The filter returns a new array, so the sort doesn't reorder the list that belongs to the
  // state.
  return all
    .filter(({ zPosition, visualRange }) => {
      // Both comparisons are strict, so subtracks that merely touch don't count: one from 0 to 100
      // isn't beside one that starts at 100.
      const isBeside = visualRange.offset < offset + duration && visualRange.offset + visualRange.duration > offset;
      // The step turns the sign round for the search below. From position 3, a subtrack at 1 gives
      // (1 - 3) * -1 = 2 and is kept, while the subtrack itself gives 0 and drops out. The sort
      // uses the same trick, so the nearest position comes first in both directions.
      return isBeside && (zPosition - subtrack.zPosition) * step > 0;
    })
    .sort((one, other) => (one.zPosition - other.zPosition) * step)[0];
}
