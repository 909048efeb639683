import { TavloButton } from '#design';
import { useFormatter } from '#i18n/whiteboard';
import { useBoard } from '../board/index.ts';

/** The button that returns to a shared board which another tab of this browser has visited. */
export function BackToClass() {
  const { formatMessage } = useFormatter();
  const { board, state: isOffered } = useBoard(
    (state) => state.hasVisit && !state.isVisiting && !state.collaboration.isOn,
  );
  if (!isOffered) return null;
  const goBack = () => {
    board.boards.shared.returnToVisit().catch((error) => console.error('The shared board can’t be opened:', error));
  };
  return (
    <TavloButton level="secondary" drawingStyle="outlined" onClick={goBack}>
      {formatMessage({ id: 'share.backToClass' })}
    </TavloButton>
  );
}
