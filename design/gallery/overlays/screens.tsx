import type { ComponentType } from 'react';
import { RevealerOverlay, type RevealerRemoteState, RevealerRemoteSurface } from '#widgets/revealer';
import { SpotlightOverlay, type SpotlightRemoteState, SpotlightRemoteSurface } from '#widgets/spotlight';
import { useSharedState } from './use-shared-state.ts';

/** The single component that a window of this page shows, by the name in its address. */
export const screens: Readonly<Record<string, { title: string; isRemote?: boolean; Screen: ComponentType }>> = {
  revealer: { title: 'Revealer', Screen: Revealer },
  'revealer-remote': { title: 'Remote control of the Revealer', isRemote: true, Screen: RevealerRemote },
  spotlight: { title: 'Spotlight', Screen: Spotlight },
  'spotlight-remote': { title: 'Remote control of the Spotlight', isRemote: true, Screen: SpotlightRemote },
};

function Revealer() {
  const [heard, tell] = useSharedState<RevealerRemoteState>('revealer');
  return <RevealerOverlay inputMode="indirect" remoteState={heard} onRemoteStateChange={tell} />;
}

/** Empty until the overlay has sent its state. */
function RevealerRemote() {
  const [heard, tell] = useSharedState<RevealerRemoteState>('revealer');
  return heard && <RevealerRemoteSurface remoteState={heard} onRemoteStateChange={tell} />;
}

function Spotlight() {
  const [heard, tell] = useSharedState<SpotlightRemoteState>('spotlight');
  return (
    <SpotlightOverlay
      backgroundAlpha={0.85}
      inputMode="preview"
      keepInBounds
      showFocusIndicator
      remoteState={heard}
      onRemoteStateChange={tell}
    />
  );
}

function SpotlightRemote() {
  const [heard, tell] = useSharedState<SpotlightRemoteState>('spotlight');
  return heard && <SpotlightRemoteSurface shape={heard.shape} remoteState={heard} onRemoteStateChange={tell} />;
}
