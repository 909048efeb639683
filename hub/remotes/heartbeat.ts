import type { WebSocket } from 'ws';

const PING_INTERVAL_MS = 30_000;

/**
 * Closes a socket whose other end doesn't respond any more, for example because a computer lost its power or its
 * network.
 */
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
