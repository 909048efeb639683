import { useMemo } from 'react';
import { useFormatter, type WhiteboardMessageId } from '#i18n/whiteboard';
import { type Subtrack, TrackChangeType } from '#whiteboard';
import { useBoard } from '../board/index.ts';
import { timeText } from '../controls/index.ts';

const names: Readonly<Record<TrackChangeType, WhiteboardMessageId>> = {
  [TrackChangeType.Draw]: 'tracks.draw',
  [TrackChangeType.Add]: 'tracks.add',
  [TrackChangeType.Move]: 'tracks.move',
  [TrackChangeType.Change]: 'tracks.change',
  [TrackChangeType.Erase]: 'tracks.erase',
  [TrackChangeType.Remove]: 'tracks.remove',
  [TrackChangeType.Play]: 'tracks.play',
  [TrackChangeType.Speak]: 'tracks.speak',
};

/** The texts of the track editor. */
export function useTrackTexts() {
  const { formatMessage } = useFormatter();
  const { state: framesPerSecond } = useBoard(({ recording }) => recording.framesPerSecond);
  return useMemo(
    () => ({
      nameOf: ({ changeType }: Subtrack) => formatMessage({ id: names[changeType] }),
      timeOf: (frame: number) => timeText(frame / (framesPerSecond || 1)),
      rangeText: (from: number, until: number) =>
        `${preciseTime(from / (framesPerSecond || 1))} – ${preciseTime(until / (framesPerSecond || 1))}`,
      rateText: (rate: number) => formatMessage({ id: 'recording.times' }, { rate }),
    }),
    [formatMessage, framesPerSecond],
  );
}

/** Cuts need tenths of a second. */
function preciseTime(seconds: number): string {
  const tenths = Math.round(seconds * 10);
  return `${timeText(tenths / 10)}.${tenths % 10}`;
}
