import type { TickOrder } from './worker-ticks.ts';

/** Counts time for a page whose own timers the browser slows down while another tab is in front. */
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
