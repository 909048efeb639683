import stop from '@mdi/svg/svg/stop.svg';
import { useFormatter } from '#i18n/whiteboard';
import { board } from '../board/index.ts';
import { BoardButton, timeText } from '../controls/index.ts';
import { MicrophoneButton } from './microphone-button.tsx';
import { keepFocus, takeFocus } from './recording-bar-store.ts';
import { useRecordingTime } from './recording-clock.ts';

/** The bar while a recording is running, made to be noticed. */
export function RunningRecording() {
  const { formatMessage } = useFormatter();
  const time = useRecordingTime();
  const label = formatMessage({ id: 'recording.running' });
  return (
    <div className="BoardBar RecordingBar running" role="toolbar" aria-label={label}>
      <span role="status" className="RecordingSign">
        {label}
      </span>
      <span className="RecordingTime" dir="ltr">
        <b>{timeText(time)}</b>
      </span>
      <MicrophoneButton />
      <BoardButton
        label={formatMessage({ id: 'recording.stop' })}
        icon={stop}
        labelled
        className="StopRecording"
        ref={takeFocus}
        onPress={(button) => {
          keepFocus(button);
          board.sdk.recording.stopRecording();
        }}
      />
    </div>
  );
}
