import newer from '@mdi/svg/svg/cloud-download-outline.svg';
import { useFormatter } from '#i18n/whiteboard';
import { useBoard } from '../board/index.ts';
import { BoardButton } from '../controls/index.ts';

/** Offers the newer board that was found on another computer of the teacher's. */
export function NewerBoard() {
  const { formatMessage } = useFormatter();
  const { board, state: found } = useBoard((state) => state.newer);
  const isVisiting = useBoard((state) => state.isVisiting).state;
  if (!found || isVisiting) return null;
  const name = found.name || formatMessage({ id: 'name.none' });
  return (
    <BoardButton
      label={formatMessage({ id: 'open.newer' }, { name, computer: found.computer?.name })}
      icon={newer}
      className="NewerBoard"
      tooltipPlacement="bottom"
      onPress={() => board.boards.open(found).catch((error) => console.error('The board can’t be opened:', error))}
    />
  );
}
