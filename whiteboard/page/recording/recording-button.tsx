import icon from '@mdi/svg/svg/record-circle-outline.svg';
import { useStore } from 'zustand';
import { useFormatter } from '#i18n/whiteboard';
import { useBoard } from '../board/index.ts';
import { BoardButton } from '../controls/index.ts';
import { recordingBarStore, toggleRecordingBar } from './recording-bar-store.ts';

/** Opens and closes the recording bar. */
export function RecordingButton() {
  const { formatMessage } = useFormatter();
  const isOpen = useStore(recordingBarStore, (state) => state.isOpen);
  const { state: isBusy } = useBoard(({ recording }) => recording.isRecording);
  return (
    <BoardButton
      label={formatMessage({ id: 'recording.label' })}
      icon={icon}
      chosen={isOpen || isBusy || undefined}
      aria-expanded={isOpen || isBusy}
      disabled={isBusy}
      tooltipPlacement="bottom"
      onPress={toggleRecordingBar}
    />
  );
}
