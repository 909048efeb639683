import { isValidViewport, type RevealDirection, revealDirections } from './reveal-direction.ts';

/** A cover as one surface tells it to another: in CSS pixels of the surface that sends it. */
export interface RevealerRemoteState {
  direction: RevealDirection;
  /** The covered length along the direction's axis. */
  extent: number;
  canvasWidth: number;
  canvasHeight: number;
}

/** Two states with the same key are the same state. */
export function remoteStateKey({ direction, extent, canvasWidth, canvasHeight }: RevealerRemoteState): string {
  return [direction, extent, canvasWidth, canvasHeight].join('|');
}

/** Whether a state that came from elsewhere can be shown. */
export function isRevealerRemoteState(state: RevealerRemoteState | null | undefined): state is RevealerRemoteState {
  return (
    !!state &&
    Object.hasOwn(revealDirections, state.direction) &&
    Number.isFinite(state.extent) &&
    isValidViewport({ width: state.canvasWidth, height: state.canvasHeight })
  );
}

/** The share of the screen that a state covers, from 0 to 1. */
export function coveredShare({ direction, extent, canvasWidth, canvasHeight }: RevealerRemoteState): number {
  const length = revealDirections[direction].axis === 'horizontal' ? canvasWidth : canvasHeight;
  return length > 0 ? Math.min(1, Math.max(0, extent / length)) : 1;
}
