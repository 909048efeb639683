import { type FromChild, PageObserver, type ToChild } from './page-observer.ts';
import { messagesFrom } from './window-messages.ts';
import { interceptWindowOpen } from './window-open.ts';

/**
 * Starts the runtime in a frame inside a page. Its events belong to the page, so they are sent to the parent's runtime.
 */
export function startNestedFrame(): void {
  const parent = window.parent;
  const tell = (message: FromChild) => parent.postMessage(message, '*');
  // Until the parent has sent the real state, assume that the page is in front.
  const state = { keys: [], accelerators: [], watchPointer: false, inFront: true, covered: [] };
  const observer = new PageObserver(state, tell, (shift) => tell({ tessaro: 'leave', shift }));
  interceptWindowOpen(observer.report);
  messagesFrom<ToChild>(
    (source) => source === parent,
    (message) => {
      if (message.tessaro === 'state') observer.change(message.state);
      if (message.tessaro === 'tab') observer.tab(message.step, message.shift);
      if (message.tessaro === 'enter') observer.enter(message.shift);
    },
  );
  tell({ tessaro: 'hello' });
}
