import freeze from '@mdi/svg/svg/pause.svg';
import camera from '@mdi/svg/svg/video-outline.svg';
import { useFormatter } from '#i18n/whiteboard';
import { board } from '../board/index.ts';
import { BoardButton } from '../controls/index.ts';
import { MediaBar, type MediaBarProps } from './media-bar.tsx';

export function CameraBar(props: MediaBarProps) {
  const { formatMessage } = useFormatter();
  const { multimedia } = board.sdk;
  const { uniqueId, isPlaying } = props.player;
  return (
    <MediaBar {...props} label={formatMessage({ id: 'insert.camera' })}>
      {isPlaying ? (
        <BoardButton
          label={formatMessage({ id: 'media.freeze' })}
          icon={freeze}
          onPress={() => multimedia.pause(uniqueId)}
        />
      ) : (
        <BoardButton
          label={formatMessage({ id: 'media.showCamera' })}
          icon={camera}
          labelled
          onPress={() => multimedia.play(uniqueId)}
        />
      )}
    </MediaBar>
  );
}
