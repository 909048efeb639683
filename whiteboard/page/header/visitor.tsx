import { useEffect, useState } from 'react';
import { useFormatter } from '#i18n/whiteboard';

/** Who is signed in at the whiteboard. */
export function Visitor() {
  const { formatMessage } = useFormatter();
  const [name, setName] = useState<string>();
  useEffect(() => {
    readVisitor().then(setName, (error) => console.warn('Nobody says who is here:', error));
  }, []);
  const shown = name ?? formatMessage({ id: 'header.guest' });
  return (
    <span className="Visitor">
      <span className="Initials" aria-hidden>
        {initialsOf(shown)}
      </span>
      <span>{shown}</span>
    </span>
  );
}

async function readVisitor(): Promise<string | undefined> {
  const answer = await fetch('/visitor');
  if (!answer.ok) throw new Error(`The cloud answers ${answer.status}`);
  return ((await answer.json()) as { name?: string }).name;
}

function initialsOf(name: string): string {
  const words = name.split(/\s+/).filter(Boolean);
  return [words[0], words.length > 1 ? words.at(-1) : undefined].map((word) => [...(word ?? '')][0] ?? '').join('');
}
