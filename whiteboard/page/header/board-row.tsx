import trash from '@mdi/svg/svg/trash-can-outline.svg';
import { type MouseEvent, useState } from 'react';
import { TavloButton } from '#design';
import { useFormatter } from '#i18n/whiteboard';
import { useBoardState } from '../board/index.ts';
import type { ListedBoard } from '../board-storage/index.ts';
import { BoardButton } from '../controls/index.ts';

interface BoardRowProps {
  board: ListedBoard;
  onOpen: () => void;
  onRemove: () => void;
}

/** A board in the list. Deleting it must be confirmed. */
export function BoardRow({ board, onOpen, onRemove }: BoardRowProps) {
  const { formatMessage, locale } = useFormatter();
  const [isLeaving, setLeaving] = useState(false);
  const isOpen = useBoardState((state) => state.openBoard) === board.id;
  const { name, changedAt, computer } = board;
  const shownName = name || formatMessage({ id: 'name.none' });
  const date = new Intl.DateTimeFormat(locale, { dateStyle: 'medium', timeStyle: 'short' }).format(changedAt);
  /** The pressed button goes, but the keys of the dialog need the focus in it. */
  const answer = (act: () => void) => (event: MouseEvent<HTMLElement>) => {
    event.currentTarget.closest('ul')?.focus();
    act();
  };
  if (isLeaving) {
    return (
      <li className="BoardRow">
        <span>{formatMessage({ id: 'open.remove.question' }, { name: shownName })}</span>
        <TavloButton colorTheme="red" onClick={answer(onRemove)} autoFocus>
          {formatMessage({ id: 'open.remove' })}
        </TavloButton>
        <TavloButton level="secondary" drawingStyle="outlined" onClick={answer(() => setLeaving(false))}>
          {formatMessage({ id: 'open.keep' })}
        </TavloButton>
      </li>
    );
  }
  return (
    <li className="BoardRow">
      <button type="button" aria-current={isOpen} onClick={onOpen}>
        <b>{shownName}</b>
        <small>
          {isOpen && <span>{formatMessage({ id: 'open.isOpen' })}</span>}
          <span>{date}</span>
          <span>{computer ? <bdi>{computer.name}</bdi> : formatMessage({ id: 'open.here' })}</span>
        </small>
      </button>
      {!isOpen && (
        <BoardButton
          label={formatMessage({ id: 'open.removeBoard' }, { name: shownName })}
          icon={trash}
          className="small"
          onPress={() => setLeaving(true)}
        />
      )}
    </li>
  );
}
