import type { TickSource } from './host.ts';

/** Without `every`, the timer is stopped. */
export interface TickOrder {
  readonly id: number;
  readonly every?: number;
}

/** Ticks from a worker. They are on time even in a background tab, unlike a page's own timers. */
export function workerTicks(): TickSource {
  const listeners = new Map<number, () => void>();
  let worker: Worker | undefined;
  let lastId = 0;

  function start(): Worker {
    const started = new Worker(new URL('./tick-worker.ts', import.meta.url), { type: 'module' });
    started.addEventListener('message', ({ data: id }: MessageEvent<number>) => listeners.get(id)?.());
    return started;
  }

  return {
    every(milliseconds, tick) {
      worker ??= start();
      lastId += 1;
      const id = lastId;
      listeners.set(id, tick);
      worker.postMessage({ id, every: milliseconds } satisfies TickOrder);
      return () => {
        if (listeners.delete(id)) worker!.postMessage({ id } satisfies TickOrder);
      };
    },
  };
}
