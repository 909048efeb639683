import { createContext, use } from 'react';
import type { Host } from '#webcommon';
import type { SpinnerConfig } from './model/index.ts';
import { type SpinnerState, type SpinnerStore, useSpinner } from './store/index.ts';

interface Spinner {
  host: Host<SpinnerConfig>;
  spinner: SpinnerStore;
}

export const SpinnerContext = createContext<Spinner | undefined>(undefined);

/** The window's settings and its host. */
export function useSpinnerApp(): Spinner {
  const context = use(SpinnerContext);
  if (!context) throw new Error('The component stands outside the Spinner');
  return context;
}

/** Reads from the Spinner's state and redraws the component when the result changes. */
export function useSpinnerState<Selected>(select: (state: SpinnerState) => Selected): Selected {
  return useSpinner(useSpinnerApp().spinner, select);
}
