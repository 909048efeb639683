import { useEffect, useState } from 'react';
import { TavloModal } from '#design';
import { useFormatter } from '#i18n/whiteboard';
import { board } from '../board/index.ts';
import { saveFile } from '../files/save-file.ts';
import { type ExportFormat, formats } from './formats.ts';
import './export-dialog.css';

interface ExportDialogProps {
  format: ExportFormat;
  onClose: () => void;
}

/** Saves the board in a format for other programs. This can be cancelled, because a long board takes a while. */
export function ExportDialog({ format, onClose }: ExportDialogProps) {
  const { formatMessage } = useFormatter();
  /** Undefined while pictures are still being loaded. */
  const [done, setDone] = useState<number>();
  const [hasFailed, setFailed] = useState(false);
  const { write, title } = formats[format];

  // biome-ignore lint/correctness/useExhaustiveDependencies: one dialog writes one file
  useEffect(() => {
    const stop = new AbortController();
    board
      .completeFiles(stop.signal)
      .then(() => write(board.sdk, { signal: stop.signal, onProgress: setDone }))
      .then((file) => {
        if (!file || stop.signal.aborted) return;
        const day = new Date().toLocaleDateString('sv');
        saveFile(
          file,
          `${board.sdk.metadata.name || formatMessage({ id: 'menu.label' })} ${day}.${endings[file.type]}`,
        );
        onClose();
      })
      .catch((error) => {
        if (stop.signal.aborted) return;
        console.error('The board can’t be written as a file:', error);
        setFailed(true);
      });
    return () => stop.abort();
  }, []);

  const { count } = board.sdk.slides;
  return (
    <TavloModal
      open
      type={hasFailed ? 'error' : 'transactional'}
      title={formatMessage({ id: title })}
      onClose={onClose}
      buttonDefs={{ primary: { hidden: true } }}
    >
      {hasFailed ? (
        <p role="alert">{formatMessage({ id: 'export.failed' })}</p>
      ) : (
        <>
          <p>{formatMessage({ id: 'slides.current' }, { number: Math.min((done ?? 0) + 1, count), count })}</p>
          <progress
            className="ExportProgress"
            value={done}
            max={count || 1}
            aria-label={formatMessage({ id: title })}
          />
        </>
      )}
    </TavloModal>
  );
}

const endings: Readonly<Record<string, string>> = {
  'application/pdf': 'pdf',
  'application/zip': 'zip',
  'image/png': 'png',
};
