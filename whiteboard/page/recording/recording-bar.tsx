import pause from '@mdi/svg/svg/pause.svg';
import play from '@mdi/svg/svg/play.svg';
import start from '@mdi/svg/svg/record.svg';
import { useStore } from 'zustand';
import { classes } from '#design';
import { useFormatter } from '#i18n/whiteboard';
import { useBoard } from '../board/index.ts';
import { BoardButton, TimeSlider, timeText } from '../controls/index.ts';
import { TracksButton } from '../tracks/tracks-button.tsx';
import { MicrophoneButton } from './microphone-button.tsx';
import { RateButton } from './rate-button.tsx';
import { record, recordingBarStore, takeFocus } from './recording-bar-store.ts';
import { RecordingMenu } from './recording-menu.tsx';
import { RecordingNotice } from './recording-notice.tsx';
import { RunningRecording } from './running-recording.tsx';
import './recording.css';

/** The controls for recording what happens on the slide and for playing it. */
export function RecordingBar() {
  const { formatMessage } = useFormatter();
  const isOpen = useStore(recordingBarStore, (state) => state.isOpen);
  const { state: isRecording } = useBoard(({ recording }) => recording.isRecording);
  if (!isOpen && !isRecording) return null;
  return (
    <section className="RecordingDock" aria-label={formatMessage({ id: 'recording.label' })}>
      {isRecording ? <RunningRecording /> : <Deck />}
      <RecordingNotice />
    </section>
  );
}

function Deck() {
  const { formatMessage } = useFormatter();
  const { state: hasRecording } = useBoard(({ recording }) => recording.hasRecording);
  const { state: canStart } = useBoard(({ recording }) => recording.canStartRecording);
  const isPreparing = useStore(recordingBarStore, (state) => state.isPreparing);
  return (
    <div className="BoardBar RecordingBar" role="toolbar" aria-label={formatMessage({ id: 'recording.label' })}>
      <BoardButton
        label={formatMessage({ id: isPreparing ? 'recording.withoutVoice' : 'recording.start' })}
        icon={start}
        labelled={!hasRecording || isPreparing}
        disabled={!canStart}
        className={classes('StartRecording', isPreparing && 'preparing')}
        ref={takeFocus}
        tooltipPlacement="bottom"
        onPress={record}
      />
      <MicrophoneButton />
      {hasRecording && (
        <>
          <hr />
          <PlayButton />
          <Progress />
          <RateButton />
          <TracksButton />
          <RecordingMenu />
        </>
      )}
    </div>
  );
}

function PlayButton() {
  const { formatMessage } = useFormatter();
  const { board, state: isPlaying } = useBoard(({ recording }) => recording.isPlaying);
  const { recording } = board.sdk;
  return (
    <BoardButton
      label={formatMessage({ id: isPlaying ? 'recording.pause' : 'recording.play' })}
      icon={isPlaying ? pause : play}
      tooltipPlacement="bottom"
      onPress={() => (isPlaying ? recording.pause() : recording.play())}
    />
  );
}

function Progress() {
  const { formatMessage } = useFormatter();
  const { board, state: progress } = useBoard(({ recording }) => recording.currentProgress);
  const { state: time } = useBoard(({ recording }) => recording.currentTimeInSeconds);
  const { state: duration } = useBoard(({ recording }) => recording.framesCount / recording.framesPerSecond);
  const { state: canSeek } = useBoard(({ recording }) => recording.canSeek);
  const { recording } = board.sdk;
  return (
    <>
      <TimeSlider
        label={formatMessage({ id: 'recording.place' })}
        progress={progress}
        duration={duration}
        disabled={!canSeek}
        onSeekStart={() => recording.startSeeking()}
        onSeek={(next) => recording.seekToProgress(next)}
        onSeekEnd={() => recording.endSeeking()}
      />
      <span className="RecordingTime" dir="ltr">
        <b>{timeText(progress === 1 ? duration : time)}</b> / {timeText(duration)}
      </span>
    </>
  );
}
