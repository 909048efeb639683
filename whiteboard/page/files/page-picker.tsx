import { useState } from 'react';
import { TavloMessage, TavloModal } from '#design';
import { useFormatter } from '#i18n/whiteboard';
import { type Board, useBoard } from '../board/index.ts';
import { PageGrid } from './page-grid.tsx';
import { PageOptions } from './page-options.tsx';
import { PageRange } from './page-range.tsx';
import './files.css';

/** Lets the teacher choose the pages of a document and how they are placed on the board. */
export function PagePicker() {
  const { board, state } = useBoard(({ documentPreview }) => documentPreview);
  // A single page is imported without asking.
  if (!state.hasPreview || state.totalNumberOfPages < 2) return null;
  return <Picker board={board} />;
}

function Picker({ board }: { board: Board }) {
  const { formatMessage } = useFormatter();
  const { previewedFilename, selectedPages, canImportPreview, isLoading } = useBoard(
    ({ documentPreview }) => documentPreview,
  ).state;
  const [hasFailed, setFailed] = useState(false);
  const { documentPreview } = board.sdk;
  const add = () => {
    setFailed(false);
    board.files.addPages().catch((error) => {
      console.error('The pages can’t come on the board:', error);
      setFailed(true);
    });
  };
  return (
    <TavloModal
      open
      className="PagePicker"
      maxWidth="md"
      fullWidth
      title={previewedFilename}
      // She has just chosen the file, so Enter adds it.
      disableAutoFocus
      loading={isLoading}
      onClose={() => documentPreview.closeFilePreview()}
      buttonDefs={{
        primary: {
          label: formatMessage({ id: 'pages.add' }, { count: selectedPages.length }),
          disabled: !canImportPreview,
          onClick: add,
          autoFocus: true,
        },
      }}
    >
      <PageRange />
      <PageGrid />
      <PageOptions />
      {hasFailed && <TavloMessage type="error">{formatMessage({ id: 'pages.failed' })}</TavloMessage>}
    </TavloModal>
  );
}
