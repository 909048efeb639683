/** Listens to the runtime's own window messages, and hides them from the page's listeners. */
export function messagesFrom<Message extends { tessaro: string }>(
  isSender: (source: MessageEventSource) => boolean,
  hear: (message: Message, source: Window) => void,
): void {
  const onMessage = (event: MessageEvent) => {
    if (typeof event.data?.tessaro !== 'string' || !event.source || !isSender(event.source)) return;
    event.stopImmediatePropagation();
    hear(event.data, event.source as Window);
  };
  window.addEventListener('message', onMessage, true);
}

/** Whether a window is a frame of this document. */
export function isChild(source: MessageEventSource): boolean {
  for (let index = 0; index < window.length; index += 1) if (window[index] === source) return true;
  return false;
}
