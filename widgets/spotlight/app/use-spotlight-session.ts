import { useEffect, useEffectEvent, useState } from 'react';
import {
  type SpotlightRemoteState,
  type SpotlightShape,
  spotlightStateKey,
} from '../aperture/spotlight-remote-state.ts';
import { centredSpotlightState } from '../settings/spotlight-settings.ts';
import { spotlightSessionStore } from './sdk.ts';

/**
 * Where the spot is, shared with whoever else shows or moves it. A window always begins with a spot in the middle and says
 * so first: what an earlier one has left behind is overwritten, never shown.
 */
export function useSpotlightSession(isReady: boolean, shape: SpotlightShape) {
  const [hasInteracted, setInteracted] = useState(false);
  const [centred, setCentred] = useState<SpotlightRemoteState>();
  const { spotlight } = spotlightSessionStore.useStore();
  const begin = useEffectEvent(() => {
    const state = centredSpotlightState(window.innerWidth, window.innerHeight, shape);
    setCentred(state);
    spotlightSessionStore.setState({ spotlight: state });
  });
  useEffect(() => {
    if (isReady) begin();
  }, [isReady]);
  return {
    isInitialized: centred !== undefined,
    showLaunchTooltip: !hasInteracted,
    remoteState: centred && (hasInteracted ? received(spotlight, centred) : centred),
    handleInteractionStart: () => setInteracted(true),
    handleRemoteStateChange: (state: SpotlightRemoteState) => spotlightSessionStore.setState({ spotlight: state }),
  };
}

/**
 * The page's own first state comes back from the store as a record of its own. Taken for another surface's, it would call
 * the spot back from the first place that the teacher sends it to.
 */
function received(state: SpotlightRemoteState | null, centred: SpotlightRemoteState): SpotlightRemoteState | null {
  return state && spotlightStateKey(state) === spotlightStateKey(centred) ? centred : state;
}
