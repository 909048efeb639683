import { useState } from 'react';
import { TavloInput } from '#design';
import { useFormatter } from '#i18n/whiteboard';
import { useBoard } from '../board/index.ts';
import { BoardButton } from '../controls/index.ts';

/** Removes an unfinished end, as in "1-" or "1, ", because the teacher is still typing. */
function withoutTail(text: string): string {
  return text.trim().replace(/[\s,-]+$/, '');
}

/** The chosen pages as a text such as "1-3, 5", which the teacher can edit. */
export function PageRange() {
  const { formatMessage } = useFormatter();
  const { board, state } = useBoard(({ documentPreview }) => documentPreview);
  const [typed, setTyped] = useState<string>();
  const { documentPreview } = board.sdk;
  const written = typed === undefined ? '' : withoutTail(typed);
  const isReadable = written === '' || documentPreview.isPageRangeStringValid(written);
  // Valid texts may name no page, such as "99" for a short document.
  const isWrong = !isReadable || (written !== '' && state.selectedPages.length === 0);
  const type = (text: string) => {
    setTyped(text);
    if (withoutTail(text) === '') documentPreview.deselectAllPages();
    else documentPreview.setPageRangeString(withoutTail(text));
  };
  const choose = (select: () => void) => {
    setTyped(undefined);
    select();
  };
  return (
    <div className="PageRange">
      <TavloInput
        label={formatMessage({ id: 'pages.range' }, { count: state.totalNumberOfPages })}
        value={typed ?? state.selectedPageNumberString}
        error={isWrong}
        helperText={isWrong && formatMessage({ id: 'pages.wrongRange' })}
        inputProps={{ dir: 'ltr', inputMode: 'text', autoComplete: 'off' }}
        onChange={({ target }) => type(target.value)}
        // After typing, show the selection again.
        onBlur={() => isReadable && setTyped(undefined)}
      />
      <BoardButton
        label={formatMessage({ id: 'pages.all' })}
        onPress={() => choose(() => documentPreview.selectAllPages())}
      >
        {formatMessage({ id: 'pages.all' })}
      </BoardButton>
      <BoardButton
        label={formatMessage({ id: 'pages.none' })}
        onPress={() => choose(() => documentPreview.deselectAllPages())}
      >
        {formatMessage({ id: 'pages.none' })}
      </BoardButton>
    </div>
  );
}
