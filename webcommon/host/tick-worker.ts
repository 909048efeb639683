import type { TickOrder } from './worker-ticks.ts';

/** Timers in a worker, because the browser slows down those of a page in a background tab. */
const timers = new Map<number, ReturnType<typeof setInterval>>();

addEventListener('message', ({ data: { id, every } }: MessageEvent<TickOrder>) => {
  clearInterval(timers.get(id));
  timers.delete(id);
  if (every !== undefined)
    timers.set(
      id,
      setInterval(() => postMessage(id), every),
    );
});
