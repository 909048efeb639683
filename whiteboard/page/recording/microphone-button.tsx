import off from '@mdi/svg/svg/microphone-off.svg';
import on from '@mdi/svg/svg/microphone-outline.svg';
import type { CSSProperties } from 'react';
import { classes } from '#design';
import { useFormatter } from '#i18n/whiteboard';
import { useBoard } from '../board/index.ts';
import { BoardButton } from '../controls/index.ts';
import { toggleVoice } from './recording-bar-store.ts';

/** Switches the recording of the voice on or off, and shows how loud it is. */
export function MicrophoneButton() {
  const { formatMessage } = useFormatter();
  const { state: recordsVoice } = useBoard((state) => state.recordsVoice);
  const { state: isMuted } = useBoard(({ recording }) => recording.isMuted);
  const { state: isSpeaking } = useBoard(({ recording }) => recording.isUserSpeaking);
  const { state: volume } = useBoard(({ recording }) => recording.microphoneVolume);
  return (
    <BoardButton
      label={formatMessage({ id: 'recording.voice' })}
      icon={recordsVoice ? on : off}
      chosen={recordsVoice}
      className="MicrophoneButton"
      tooltipPlacement="bottom"
      onPress={toggleVoice}
    >
      {recordsVoice && !isMuted && (
        <span
          className={classes('VoiceLevel', isSpeaking && 'speaking')}
          style={{ '--level': volume } as CSSProperties}
          aria-hidden
        />
      )}
    </BoardButton>
  );
}
