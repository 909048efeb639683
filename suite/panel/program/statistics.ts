import { createStore } from 'zustand/vanilla';
import type { Answering, telemetryOperations } from '#platform/panel/plugins';
import type { WindowId } from './floating-windows.ts';

interface TrackedEvent {
  /** Running number of the event. */
  readonly number: number;
  readonly name: string;
  readonly properties: object;
}

const maxShown = 20;

const store = createStore<{ events: readonly TrackedEvent[] }>(() => ({ events: [] }));

const answers: Answering<typeof telemetryOperations, WindowId> = {
  initialize: () => ({}),
  track: ({ eventName: name, ...properties }) => {
    if (!name) throw new Error('An event without a name');
    store.setState(({ events }) => {
      const number = (events[0]?.number ?? 0) + 1;
      return { events: [{ number, name, properties }, ...events].slice(0, maxShown) };
    });
    return {};
  },
};

/** All events that the panel's statistics have received from the apps, the latest first. */
export const statistics = { store, answers };
