import { decode, encode, type FromScreen, socketPaths, type ToScreen } from '#platform/shell/wire';

const retryAfter = 1000;

export interface Connection {
  tell(message: FromScreen): void;
  /** Stops trying to reconnect. */
  giveUp(): void;
}

/**
 * Connects the screen to the main process. When the connection is lost, it waits until a suite runs at this address
 * again, and loads the page.
 */
export function connect(hear: (message: ToScreen) => void, lost: () => void): Connection {
  let keepTrying = true;
  const socket = new WebSocket(address());
  socket.binaryType = 'arraybuffer';
  socket.onopen = () => tell({ type: 'hello', size: viewport() });
  socket.onmessage = ({ data }) => hear(decode(data));
  socket.onclose = () => {
    if (!keepTrying) return;
    lost();
    setTimeout(retry, retryAfter);
  };

  const retry = () => {
    const next = () => setTimeout(retry, retryAfter);
    fetch('/', { method: 'HEAD', cache: 'no-store' }).then(() => location.reload(), next);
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
