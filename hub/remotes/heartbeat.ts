import type { WebSocket } from 'ws';

const PING_INTERVAL_MS = 30_000;

/** Ends an open socket whose other end has gone without a word: a computer that lost its power or its network. */
export function startHeartbeat(socket: WebSocket, intervalMs = PING_INTERVAL_MS): void {
  let isSilent = false;
  socket.on('pong', () => {
    isSilent = false;
  });
  const timer = setInterval(() => {
    if (isSilent) return socket.terminate();
    isSilent = true;
    socket.ping(undefined, undefined, () => {});
  }, intervalMs);
  timer.unref();
  socket.once('close', () => clearInterval(timer));
}
