import { type FromChild, Happenings, type ToChild } from './happenings.ts';
import { messagesFrom } from './messages.ts';
import { catchOpening } from './opening.ts';

/** The document of a frame inside a page: what happens there is the page's, so it goes to the parent's runtime. */
export function startInner(): void {
  const parent = window.parent;
  const tell = (message: FromChild) => parent.postMessage(message, '*');
  const happenings = new Happenings([], tell, (shift) => tell({ tessaro: 'leave', shift }));
  catchOpening(happenings.report);
  messagesFrom<ToChild>(
    (source) => source === parent,
    (message) => {
      if (message.tessaro === 'keys') happenings.declareKeys(message.keys);
      if (message.tessaro === 'accelerators') happenings.takeAccelerators(message.accelerators);
      if (message.tessaro === 'watch-pointer') happenings.watchPointer(message.on);
      if (message.tessaro === 'tab') happenings.tab(message.step, message.shift);
      if (message.tessaro === 'enter') happenings.enter(message.shift);
    },
  );
  tell({ tessaro: 'hello' });
}
