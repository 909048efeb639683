import stop from '@mdi/svg/svg/monitor-off.svg';
import start from '@mdi/svg/svg/monitor-share.svg';
import { useEffect, useRef, useState } from 'react';
import { createPortal } from 'react-dom';
import { useFormatter } from '#i18n/whiteboard';
import { BoardButton } from '../controls/index.ts';

/** Shares another window or the whole screen on the board until the teacher stops it. */
export function ScreenShareButton() {
  const { formatMessage } = useFormatter();
  const [stream, setStream] = useState<MediaStream>();
  const [problem, setProblem] = useState<string>();
  const isChoosing = useRef(false);

  const share = async () => {
    // The browser's dialog may take a moment to appear. A second press would open another one behind it.
    if (isChoosing.current) return;
    isChoosing.current = true;
    setProblem(undefined);
    try {
      const chosen = await navigator.mediaDevices.getDisplayMedia({ video: true });
      chosen.getVideoTracks()[0]?.addEventListener('ended', () => setStream(undefined));
      setStream(chosen);
    } catch (error) {
      // Closing the browser's dialog is no error.
      if ((error as DOMException).name !== 'NotAllowedError') setProblem((error as Error).message);
    } finally {
      isChoosing.current = false;
    }
  };
  const end = () => {
    for (const track of stream?.getTracks() ?? []) track.stop();
    setStream(undefined);
  };

  return (
    <>
      {problem && (
        <span role="alert" className="Problem">
          {formatMessage({ id: 'screen.problem' })}: {problem}
        </span>
      )}
      <BoardButton
        label={formatMessage({ id: stream ? 'screen.stop' : 'screen.share' })}
        icon={stream ? stop : start}
        tooltipPlacement="bottom"
        onPress={stream ? end : share}
      />
      {stream && createPortal(<SharedScreen stream={stream} />, document.body)}
    </>
  );
}

function SharedScreen({ stream }: { stream: MediaStream }) {
  const { formatMessage } = useFormatter();
  const video = useRef<HTMLVideoElement>(null);
  useEffect(() => {
    if (video.current) video.current.srcObject = stream;
  }, [stream]);
  return (
    <video ref={video} className="SharedScreen" aria-label={formatMessage({ id: 'screen.shared' })} autoPlay muted />
  );
}
