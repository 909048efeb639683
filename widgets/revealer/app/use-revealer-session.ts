import { useRef, useState } from 'react';
import { coveredShare, type RevealerRemoteState } from '../cover/revealer-remote-state.ts';
import { revealerSessionStore } from './sdk.ts';

/**
 * Where the cover is, shared with whoever else shows or moves it. A window always begins fully covered and says so first:
 * what an earlier one has left behind is overwritten, never shown.
 */
export function useRevealerSession(report: (state: RevealerRemoteState) => void) {
  const [resetKey, setResetKey] = useState(0);
  const [isSynced, setSynced] = useState(false);
  // Known at once: the next report may come before the page is drawn again.
  const hasReported = useRef(false);
  return {
    isSynced,
    resetKey,
    handleRemoteStateChange: (state: RevealerRemoteState) => {
      if (!hasReported.current && coveredShare(state) < 1) {
        setResetKey((key) => key + 1);
        return;
      }
      hasReported.current = true;
      setSynced(true);
      report(state);
      revealerSessionStore.setState({ revealer: state });
    },
  };
}

/** The state that the overlay is to show: none before this window has said that it is covered. */
export function useRemoteState(isSynced: boolean): RevealerRemoteState | null {
  const { revealer } = revealerSessionStore.useStore();
  return isSynced ? revealer : null;
}
