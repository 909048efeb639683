import pause from '@mdi/svg/svg/pause.svg';
import play from '@mdi/svg/svg/play.svg';
import repeat from '@mdi/svg/svg/repeat.svg';
import { useRef, useState } from 'react';
import { useFormatter } from '#i18n/whiteboard';
import { board } from '../board/index.ts';
import { BoardButton, TimeSlider, timeText } from '../controls/index.ts';
import { MediaBar, type MediaBarProps } from './media-bar.tsx';
import { VolumeButton } from './volume-button.tsx';

/** The controls of a sound or video. */
export function PlayerBar(props: MediaBarProps) {
  const { formatMessage } = useFormatter();
  const { multimedia } = board.sdk;
  const { uniqueId, name, isPlaying, isLooping, progress, duration, volume, problem } = props.player;
  /** The position while the teacher drags the slider. The player follows later. */
  const [sought, seek] = useState<number>();
  const last = useRef(0);
  const shown = sought ?? progress;
  if (problem)
    return (
      <MediaBar {...props} label={name}>
        {null}
      </MediaBar>
    );
  return (
    <MediaBar {...props} label={name}>
      <BoardButton
        label={formatMessage({ id: isPlaying ? 'recording.pause' : 'recording.play' })}
        icon={isPlaying ? pause : play}
        className="main"
        onPress={() => (isPlaying ? multimedia.pause(uniqueId) : multimedia.play(uniqueId))}
      />
      <TimeSlider
        label={formatMessage({ id: 'media.place' })}
        progress={shown}
        duration={duration}
        disabled={duration === 0}
        onSeekStart={() => multimedia.startChangingProgress(uniqueId)}
        onSeek={(next) => {
          last.current = next;
          seek(next);
          multimedia.changeProgress(uniqueId, next);
        }}
        onSeekEnd={() => {
          multimedia.endChangingProgress(uniqueId, last.current);
          seek(undefined);
        }}
      />
      <span className="MediaTime" dir="ltr">
        {timeText(shown * duration)} / {timeText(duration)}
      </span>
      <BoardButton
        label={formatMessage({ id: 'media.repeat' })}
        icon={repeat}
        chosen={isLooping}
        onPress={() => (isLooping ? multimedia.turnLoopingOff(uniqueId) : multimedia.turnLoopingOn(uniqueId))}
      />
      <VolumeButton id={uniqueId} volume={volume} />
    </MediaBar>
  );
}
