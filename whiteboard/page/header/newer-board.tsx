import newer from '@mdi/svg/svg/cloud-download-outline.svg';
import { useFormatter } from '#i18n/whiteboard';
import { useBoard } from '../board/index.ts';
import { BoardButton } from '../controls/index.ts';

/** Offers a newer board: from another computer of the teacher's, or the state from which she has gone back by undo. */
export function NewerBoard() {
  const { formatMessage } = useFormatter();
  const { board, state: found } = useBoard((state) => state.newer);
  const isVisiting = useBoard((state) => state.isVisiting).state;
  if (!found || isVisiting) return null;
  const name = found.name || formatMessage({ id: 'name.none' });
  const computer = found.computer?.name ?? formatMessage({ id: 'open.here' });
  return (
    <BoardButton
      label={formatMessage({ id: 'open.newer' }, { name, computer })}
      icon={newer}
      className="NewerBoard"
      tooltipPlacement="bottom"
      onPress={() => board.boards.open(found).catch((error) => console.error('The board can’t be opened:', error))}
    />
  );
}
