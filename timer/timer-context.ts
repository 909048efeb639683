import { createContext, use } from 'react';
import type { Host } from '#webcommon';
import type { TimerSettings } from './settings/index.ts';
import { type TimerState, type TimerStore, useTimer } from './store/index.ts';

interface Timer {
  timer: TimerStore;
  host: Host<TimerSettings>;
}

export const TimerContext = createContext<Timer | undefined>(undefined);

/** The window's settings and its host. */
export function useTimerApp(): Timer {
  const context = use(TimerContext);
  if (!context) throw new Error('The component stands outside the Timer');
  return context;
}

/** Reads from the Timer's state and redraws the component when the result changes. */
export function useTimerState<Selected>(select: (state: TimerState) => Selected): Selected {
  return useTimer(useTimerApp().timer, select);
}
