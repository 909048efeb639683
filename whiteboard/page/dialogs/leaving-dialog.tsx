import { useEffect, useState } from 'react';
import { TavloLoading, TavloModal } from '#design';
import { useFormatter } from '#i18n/whiteboard';
import type { MissingFile } from '#platform/engine';
import { board, boardStore, useBoardState } from '../board/index.ts';
import { isolateBidi } from '../isolate-bidi.ts';
import { useIsLater } from './use-is-later.ts';

/** The dialog isn't shown if everything arrives sooner. */
const pause = 400;
/** How often to look which files are still missing. */
const interval = 500;
/** Maximum number of files in the list. The page of a pupil could name thousands. */
const maxFiles = 10;

/**
 * Shown while a user who leaves a shared board waits until the others have all of her work. If she ends the sharing of her
 * own board, she also waits for theirs.
 */
export function LeavingDialog() {
  const isWaiting = useBoardState(({ leaving }) => leaving === 'waiting');
  return isWaiting && <Waiting />;
}

function Waiting() {
  const { formatMessage } = useFormatter();
  const isSeen = useIsLater(pause);
  const isVisiting = useBoardState((state) => state.isVisiting);
  const isCutOff = useBoardState(({ collaboration }) => collaboration.isReconnecting);
  const stay = () => boardStore.setState({ leaving: undefined });
  const stop = () => boardStore.setState({ leaving: 'atOnce' });
  return (
    <TavloModal
      open={isSeen}
      title={formatMessage({ id: 'leaving.title' })}
      onClose={stay}
      buttonDefs={{
        primary: { label: formatMessage({ id: 'leaving.stop' }), onClick: stop },
        secondary: { label: formatMessage({ id: 'action.cancel' }), onClick: stay },
      }}
    >
      <p>{formatMessage({ id: isVisiting ? 'leaving.advice' : 'leaving.ownAdvice' })}</p>
      {!isVisiting && <MissingFiles />}
      <p role="status">{isCutOff && formatMessage({ id: 'share.reconnecting' })}</p>
      <TavloLoading />
    </TavloModal>
  );
}

/** The files for which the owner waits, and who has them. If that person has left, he must come back first. */
function MissingFiles() {
  const { formatMessage } = useFormatter();
  const [files, setFiles] = useState<readonly MissingFile[]>([]);
  useEffect(() => {
    const look = () => setFiles(board.sdk.context?.engine?.collaboration?.missingFiles ?? []);
    look();
    const timer = setInterval(look, interval);
    return () => clearInterval(timer);
  }, []);
  if (files.length === 0) return null;
  return (
    <ul>
      {files.slice(0, maxFiles).map(({ id, name, person = formatMessage({ id: 'header.guest' }), isComing }) => (
        <li key={id}>
          {formatMessage(
            { id: isComing ? 'leaving.file' : 'leaving.fileOfAbsent' },
            { name: isolateBidi(name), person: isolateBidi(person) },
          )}
        </li>
      ))}
      {files.length > maxFiles && <li>…</li>}
    </ul>
  );
}
