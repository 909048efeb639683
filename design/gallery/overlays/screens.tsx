import type { ComponentType } from 'react';
import { RevealerOverlay, type RevealerRemoteState, RevealerRemoteSurface } from '#widgets/revealer';
import {
  SpotlightOverlay,
  type SpotlightRemoteState,
  SpotlightRemoteSurface,
  type SpotlightShape,
  spotlightShapes,
} from '#widgets/spotlight';
import { useSharedState } from './use-shared-state.ts';

/** What a window of this page shows alone, by the name in its address. */
export const screens: Readonly<Record<string, { title: string; Screen: ComponentType }>> = {
  revealer: { title: 'Revealer', Screen: Revealer },
  'revealer-remote': { title: 'Remote control of the Revealer', Screen: RevealerRemote },
  spotlight: { title: 'Spotlight', Screen: Spotlight },
  'spotlight-remote': { title: 'Remote control of the Spotlight', Screen: SpotlightRemote },
};

function Revealer() {
  const [heard, tell] = useSharedState<RevealerRemoteState>('revealer');
  return <RevealerOverlay inputMode="indirect" remoteState={heard} onRemoteStateChange={tell} />;
}

/** Shows nothing of its own before it knows what there is to control. */
function RevealerRemote() {
  const [heard, tell] = useSharedState<RevealerRemoteState>('revealer');
  return heard && <RevealerRemoteSurface remoteState={heard} onRemoteStateChange={tell} />;
}

function Spotlight() {
  const [heard, tell] = useSharedState<SpotlightRemoteState>('spotlight');
  return (
    <SpotlightOverlay
      backgroundAlpha={0.85}
      shape={startingShape()}
      inputMode="indirect"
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

function startingShape(): SpotlightShape {
  const asked = new URLSearchParams(location.search).get('shape');
  return spotlightShapes.find((shape) => shape === asked) ?? 'circle';
}
