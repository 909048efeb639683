import { useStore } from 'zustand';
import { useFormatter } from '#i18n/whiteboard';
import { useBoard } from '../board/index.ts';
import { recordingBarStore } from './recording-bar-store.ts';

/** Tells the teacher that the recording has reached its limit, or has no voice although she wants that. */
export function RecordingNotice() {
  const { formatMessage } = useFormatter();
  const { state: isFull } = useBoard((state) => state.isRecordingFull);
  const hasVoiceProblem = useStore(recordingBarStore, (state) => state.hasVoiceProblem);
  const { state: recordsVoice } = useBoard((state) => state.recordsVoice);
  const { state: isSilent } = useBoard(({ recording }) => recording.isRecording && recording.isMuted);
  if (!isFull && !hasVoiceProblem && !(recordsVoice && isSilent)) return null;
  return (
    <p role="alert" className="RecordingNotice">
      {formatMessage({ id: isFull ? 'recording.full' : 'recording.noVoice' })}
    </p>
  );
}
