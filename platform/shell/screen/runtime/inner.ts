import { type FromChild, Happenings, type ToChild } from './happenings.ts';
import { messagesFrom } from './messages.ts';
import { catchOpening } from './opening.ts';

/** The document of a frame inside a page: what happens there is the page's, so it goes to the parent's runtime. */
export function startInner(): void {
  const parent = window.parent;
  const tell = (message: FromChild) => parent.postMessage(message, '*');
  // Until the parent has spoken, the page may be the one in front.
  const state = { keys: [], accelerators: [], watchPointer: false, inFront: true };
  const happenings = new Happenings(state, tell, (shift) => tell({ tessaro: 'leave', shift }));
  catchOpening(happenings.report);
  messagesFrom<ToChild>(
    (source) => source === parent,
    (message) => {
      if (message.tessaro === 'state') happenings.change(message.state);
      if (message.tessaro === 'tab') happenings.tab(message.step, message.shift);
      if (message.tessaro === 'enter') happenings.enter(message.shift);
    },
  );
  tell({ tessaro: 'hello' });
}
