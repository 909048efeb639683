import { decode, encode, type FromScreen, socketPaths, type ToScreen } from '#platform/shell/wire';

const retryAfter = 1000;

export interface Connection {
  tell(message: FromScreen): void;
  /** No more attempts once it is lost. */
  giveUp(): void;
}

/** The screen's socket. When the suite comes back after it was gone, the whole screen starts anew. */
export function connect(hear: (message: ToScreen) => void, lost: () => void): Connection {
  let keepTrying = true;
  const socket = new WebSocket(address());
  socket.onopen = () => tell({ type: 'hello', size: viewport() });
  socket.onmessage = ({ data }) => hear(decode(data));
  socket.onclose = () => {
    if (!keepTrying) return;
    lost();
    setTimeout(retry, retryAfter);
  };

  const retry = () => {
    const next = new WebSocket(address());
    next.onopen = () => location.reload();
    next.onclose = () => setTimeout(retry, retryAfter);
  };
  const tell = (message: FromScreen) => {
    if (socket.readyState === WebSocket.OPEN) socket.send(encode(message));
  };
  const giveUp = () => {
    keepTrying = false;
  };
  return { tell, giveUp };
}

export function viewport(): { width: number; height: number } {
  return { width: window.innerWidth, height: window.innerHeight };
}

function address(): string {
  return `${location.protocol === 'https:' ? 'wss' : 'ws'}://${location.host}${socketPaths.screen}`;
}
