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
  const begin = useEffectEvent(() => {
    const state = centredSpotlightState(window.innerWidth, window.innerHeight, shape);
    setCentred(state);
    spotlightSessionStore.setState({ spotlight: state });
  });
  useEffect(() => {
    if (isReady) begin();
  }, [isReady]);
  return {
    /** What the window begins with, once the hub has answered. */
    centred,
    hasInteracted,
    handleInteractionStart: () => setInteracted(true),
    handleRemoteStateChange: (state: SpotlightRemoteState) => spotlightSessionStore.setState({ spotlight: state }),
  };
}

/**
 * The state that the overlay is to show. The page's own first one comes back from the store as a record of its own; taken
 * for another surface's, it would call the spot back from the first place that the teacher sends it to.
 */
export function useRemoteState(centred: SpotlightRemoteState, hasInteracted: boolean): SpotlightRemoteState | null {
  const { spotlight } = spotlightSessionStore.useStore();
  if (!hasInteracted) return centred;
  return spotlight && spotlightStateKey(spotlight) === spotlightStateKey(centred) ? centred : spotlight;
}
