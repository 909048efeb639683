import { isValidViewport, type RevealDirection, revealDirections } from './reveal-direction.ts';

/** The state of a cover, as surfaces send it to each other. In CSS pixels of the sender. */
export interface RevealerRemoteState {
  direction: RevealDirection;
  /** Length of the covered part along the direction's axis. */
  extent: number;
  canvasWidth: number;
  canvasHeight: number;
}

/** States with the same key are equal. */
export function remoteStateKey({ direction, extent, canvasWidth, canvasHeight }: RevealerRemoteState): string {
  return [direction, extent, canvasWidth, canvasHeight].join('|');
}

/** Validates a state from another surface. */
export function isRevealerRemoteState(state: RevealerRemoteState | null | undefined): state is RevealerRemoteState {
  return (
    !!state &&
    Object.hasOwn(revealDirections, state.direction) &&
    Number.isFinite(state.extent) &&
    isValidViewport({ width: state.canvasWidth, height: state.canvasHeight })
  );
}

/** The covered share of the screen, from 0 to 1. */
export function coveredShare({ direction, extent, canvasWidth, canvasHeight }: RevealerRemoteState): number {
  const length = revealDirections[direction].axis === 'horizontal' ? canvasWidth : canvasHeight;
  return length > 0 ? Math.min(1, Math.max(0, extent / length)) : 1;
}
