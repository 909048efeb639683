import { useEffect, useEffectEvent, useState } from 'react';
import {
  type SpotlightRemoteState,
  type SpotlightShape,
  spotlightStateKey,
} from '../aperture/spotlight-remote-state.ts';
import { centredSpotlightState } from '../settings/spotlight-settings.ts';
import { spotlightSessionStore } from './sdk.ts';

/**
 * Shares the position of the spot with its remote controls. A new window always begins with the spot in the centre and
 * sends that state first, which replaces the one of an earlier window.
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
    /** The first state. Set once the hub is connected. */
    centred,
    hasInteracted,
    handleInteractionStart: () => setInteracted(true),
    handleRemoteStateChange: (state: SpotlightRemoteState) => spotlightSessionStore.setState({ spotlight: state }),
  };
}

/**
 * The state that the overlay should show. The page's own first state comes back from the store as a new object. If it
 * were treated as another surface's, it would move the spot back to the centre after the teacher's first movement.
 */
export function useRemoteState(centred: SpotlightRemoteState, hasInteracted: boolean): SpotlightRemoteState | null {
  const { spotlight } = spotlightSessionStore.useStore();
  if (!hasInteracted) return centred;
  return spotlight && spotlightStateKey(spotlight) === spotlightStateKey(centred) ? centred : spotlight;
}
