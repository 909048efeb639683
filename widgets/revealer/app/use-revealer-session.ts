import { useState } from 'react';
import { coveredShare, type RevealerRemoteState } from '../cover/revealer-remote-state.ts';
import { revealerSessionStore } from './sdk.ts';

/**
 * Where the cover is, shared with whoever else shows or moves it. A window always begins fully covered and says so first:
 * what an earlier one has left behind is overwritten, never shown.
 */
export function useRevealerSession(isReady: boolean, report: (state: RevealerRemoteState) => void) {
  const [resets, setResets] = useState(0);
  const [isSynced, setSynced] = useState(false);
  const { revealer } = revealerSessionStore.useStore();
  return {
    remoteState: isSynced ? revealer : null,
    resetKey: isReady ? resets + 1 : 0,
    handleRemoteStateChange: (state: RevealerRemoteState) => {
      if (!isSynced && coveredShare(state) < 1) {
        setResets((count) => count + 1);
        return;
      }
      setSynced(true);
      report(state);
      revealerSessionStore.setState({ revealer: state });
    },
  };
}
