import { vi } from 'vitest';
import type { Host } from '#webcommon';
import type { TimerSettings } from './settings/index.ts';

/** A host that only records calls, with ticks from the page's timers. */
export function host() {
  const around = {
    storage: { windowId: 1, update: vi.fn() },
    sounds: { load: vi.fn(), play: vi.fn(), pause: vi.fn() },
    effects: { celebrate: vi.fn(), stop: vi.fn() },
    telemetry: { track: vi.fn() },
    ticks: {
      every: (milliseconds: number, tick: () => void) => {
        const timer = setInterval(tick, milliseconds);
        return () => clearInterval(timer);
      },
    },
  };
  return around as unknown as typeof around & Host<TimerSettings>;
}
