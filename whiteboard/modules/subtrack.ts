import type {
  EngineColor,
  EngineRateMarker,
  EngineSubtrack,
  FrameRange,
  LineType,
  RecordingRate,
  TrackChangeType,
  WhiteboardObjectType,
} from '#platform/engine';

/** A range of frames in which something happened to an object, or a sound was recorded. */
export interface Subtrack {
  trackId: string;
  objectId: string;
  /** The line of the timeline on which it lies, among others at the same time. */
  zPosition: number;
  /** The frames that it covers on the timeline. */
  visualRange: FrameRange;
  actualRange: FrameRange;
  objectType: WhiteboardObjectType;
  changeType: TrackChangeType;
  internalChangeType: string;
  lineType?: LineType;
  color: EngineColor;
  isAudio: boolean;
  /** Only for a sound whose waveform has been loaded. */
  audioWaveformData?: readonly number[];
}

/** A range that plays faster. */
export interface RateMarker {
  id: string;
  frameRange: FrameRange;
  rate: RecordingRate;
}

export function toSubtracks(list: readonly EngineSubtrack[] | undefined, isAudio: boolean): Subtrack[] {
  return (list ?? []).map((subtrack) => {
    const { id, objectId, zPosition, visualRange, actualRange, internalChangeType, lineType, color } = subtrack;
    return {
      trackId: id,
      objectId,
      zPosition,
      visualRange,
      actualRange,
      objectType: subtrack.objectType.value,
      changeType: subtrack.changeType.value,
      internalChangeType,
      ...(lineType && { lineType: lineType.value }),
      color,
      isAudio,
    };
  });
}

export function toEngineSubtrack(subtrack: Subtrack): EngineSubtrack {
  const { trackId, objectId, zPosition, visualRange, actualRange, objectType, changeType, lineType, color } = subtrack;
  return {
    id: trackId,
    color,
    objectId,
    zPosition,
    visualRange,
    actualRange,
    objectType: { value: objectType },
    changeType: { value: changeType },
    ...(lineType !== undefined && { lineType: { value: lineType } }),
    internalChangeType: 'none',
  };
}

export function toRateMarkers(list: readonly EngineRateMarker[] | undefined): RateMarker[] {
  return (list ?? []).map(({ id, frameRange, rate }) => ({ id, frameRange, rate: rate.value }));
}

/** The range includes both ends. */
export function isFrameInSubtrack({ visualRange }: Pick<Subtrack, 'visualRange'>, frame: number): boolean {
  return visualRange.offset <= frame && frame <= visualRange.offset + visualRange.duration;
}
