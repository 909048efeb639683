import { useEffect, useMemo, useRef, useState } from 'react';
import { StateAnnouncer } from './state-announcer.ts';

export interface ModeInstructions {
  active: string;
  navigation: string;
}

export interface Announcer<State> {
  /** The current text for screen readers. */
  announcement: string;
  /** Starts to announce movements. The next announcement of a mode stops that. */
  handleInteractionStart: () => void;
  handleStateChange: (state: State) => void;
  announceActiveMode: () => void;
  announceNavigationMode: () => void;
}

/** Keep `formatState` between renders: a new function means a new language. */
export function useAnnouncer<State>(
  formatState: (state: State) => string,
  instructions: ModeInstructions,
): Announcer<State> {
  const [announcement, setAnnouncement] = useState('');
  const tellsMovements = useRef(false);
  const announcer = useMemo(() => new StateAnnouncer(setAnnouncement, formatState), [formatState]);
  useEffect(() => () => announcer.destroy(), [announcer]);
  const announceMode = (text: string) => {
    tellsMovements.current = false;
    announcer.announceNow(text);
  };
  return {
    announcement,
    handleInteractionStart: () => {
      tellsMovements.current = true;
    },
    handleStateChange: (state) => {
      if (tellsMovements.current) announcer.scheduleState(state);
    },
    announceActiveMode: () => announceMode(instructions.active),
    announceNavigationMode: () => announceMode(instructions.navigation),
  };
}
