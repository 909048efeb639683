import { useFormatter } from '#i18n/whiteboard';
import { useBoard } from '../board/index.ts';
import { useUserName } from './read-visitor.ts';

/** The name of the signed-in user, or the one with which somebody without an account is on a shared board. */
export function Visitor() {
  const { formatMessage } = useFormatter();
  const name = useUserName();
  const nameOnBoard = useBoard(({ collaboration }) => collaboration.myClient?.name).state;
  const shown = name ?? nameOnBoard ?? formatMessage({ id: 'header.guest' });
  return (
    <span className="Visitor">
      <span className="Initials" aria-hidden>
        {initialsOf(shown)}
      </span>
      {/* A long name is cut off at its end, also if it is written in the other direction than the page. */}
      <span dir="auto">{shown}</span>
    </span>
  );
}

function initialsOf(name: string): string {
  const words = name.split(/\s+/).filter(Boolean);
  return [words[0], words.length > 1 ? words.at(-1) : undefined].map((word) => [...(word ?? '')][0] ?? '').join('');
}
