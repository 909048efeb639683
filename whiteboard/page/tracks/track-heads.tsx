/*
 * Renders a head for each of the two tracks, with an icon and a button that locks or unlocks it.
 * The lock state comes from the board, and a press goes back to the sdk through a callback, so the
 * heads keep no state themselves.
 */
import board from '@mdi/svg/svg/draw.svg';
import locked from '@mdi/svg/svg/lock.svg';
import open from '@mdi/svg/svg/lock-open-variant-outline.svg';
import voice from '@mdi/svg/svg/microphone-outline.svg';
import { useFormatter } from '#i18n/whiteboard';
import { useBoard } from '../board/index.ts';
import { BoardButton, Glyph } from '../controls/index.ts';
import { type TrackName, tracks } from './track-layout.ts';

/** The names of the tracks, and the buttons that lock them. */
export function TrackHeads() {
  const { board, state } = useBoard((all) => all.tracks);
  const { sdk } = board;
  return (
    <div className="TrackHeads">
      <TrackHead
        track="canvas"
        isLocked={state.isCanvasTrackLocked}
        onLock={(isLocked) => sdk.tracks.setCanvasTrackLocked(isLocked)}
      />
      <TrackHead
        track="audio"
        isLocked={state.isAudioTrackLocked}
        onLock={(isLocked) => sdk.tracks.setAudioTrackLocked(isLocked)}
      />
    </div>
  );
}

/**
 * The keys must match those of the track layout. The constant assertion keeps the message ids as
 * literal types instead of plain strings.
 */
const heads = {
  canvas: { icon: board, lock: 'tracks.lockCanvas' },
  audio: { icon: voice, lock: 'tracks.lockAudio' },
} as const;

interface TrackHeadProps {
  track: TrackName;
  isLocked: boolean;
  /**
   * Receives the wanted state, not the current one.
   */
  onLock: (isLocked: boolean) => void;
}

function TrackHead({ track, isLocked, onLock }: TrackHeadProps) {
  const { formatMessage } = useFormatter();
  // The style below takes top and height from the same table that places the subtracks, so each
  // head stays level with its track.
  const { icon, lock } = heads[track];
  return (
    <div className="TrackHead" style={tracks[track]}>
      <Glyph source={icon} />
      <BoardButton
        label={formatMessage({ id: lock })}
        icon={isLocked ? locked : open}
        chosen={isLocked}
        className="small"
        onPress={() => onLock(!isLocked)}
      />
    </div>
  );
}
