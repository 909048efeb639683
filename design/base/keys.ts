import type { KeyboardEvent } from 'react';

/** Elements that are no native buttons act on Enter only. */
export function onEnterKeyPress<Event extends KeyboardEvent>(event: Event, act: (event: Event) => void): void {
  if (event.key !== 'Enter') return;
  event.preventDefault();
  act(event);
}
