import { useRef, useState } from 'react';
import { coveredShare, type RevealerRemoteState } from '../cover/revealer-remote-state.ts';
import { revealerSessionStore } from './sdk.ts';

/**
 * Shares the position of the cover with its remote controls. A new window always begins fully covered and sends that
 * state first, which replaces the one of an earlier window.
 */
export function useRevealerSession(report: (state: RevealerRemoteState) => void) {
  const [resetKey, setResetKey] = useState(0);
  const [isSynced, setSynced] = useState(false);
  // A ref, because the next report may arrive before the next render.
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

/** The state that the overlay should show. Null until this window has sent its own first state. */
export function useRemoteState(isSynced: boolean): RevealerRemoteState | null {
  const { revealer } = revealerSessionStore.useStore();
  return isSynced ? revealer : null;
}
