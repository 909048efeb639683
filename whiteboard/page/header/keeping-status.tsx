import { useEffect, useState } from 'react';
import { useFormatter, type WhiteboardMessageId } from '#i18n/whiteboard';
import { type BoardState, board, useBoardState } from '../board/index.ts';

const texts: Readonly<Partial<Record<BoardState['keeping'], WhiteboardMessageId>>> = {
  new: 'keeping.new',
  saved: 'keeping.saved',
  notSaved: 'keeping.notSaved',
  unreadable: 'keeping.unreadable',
};

/** Whether the board is kept, and whether there is a network. */
export function KeepingStatus() {
  const { formatMessage } = useFormatter();
  const keeping = useBoardState((state) => state.keeping);
  const problem = useBoardState((state) => state.problem);
  const isOnline = useOnline();
  const isVisiting = useBoardState((state) => state.isVisiting);
  // Somebody else keeps the board that she visits.
  const text = isVisiting ? undefined : texts[keeping];
  return (
    <span className="KeepingStatus">
      <span role="status" title={problem} className={keeping}>
        {text && formatMessage({ id: text })}
      </span>
      {!isOnline && <span className="offline">{formatMessage({ id: 'keeping.offline' })}</span>}
    </span>
  );
}

function useOnline(): boolean {
  const [isOnline, setOnline] = useState(true);
  useEffect(() => {
    const ask = () => {
      board.host.isOnline().then(setOnline, (error) => console.error('The network can’t be asked for:', error));
    };
    ask();
    addEventListener('online', ask);
    addEventListener('offline', ask);
    return () => {
      removeEventListener('online', ask);
      removeEventListener('offline', ask);
    };
  }, []);
  return isOnline;
}
