/*
 * Wraps RevealerRemoteSurfaceController as a React component: direction, step size, callbacks and
 * the received state go in as inputs, and the user's changes come back through the two callbacks.
 */
import { RemoteSurface, type RemoteSurfaceProps } from '#widgets/overlay';
import type { RevealDirection } from '../cover/reveal-direction.ts';
import type { RevealerRemoteState } from '../cover/revealer-remote-state.ts';
import { RevealerRemoteSurfaceController } from './revealer-remote-surface-controller.ts';

export interface RevealerRemoteSurfaceProps extends RemoteSurfaceProps {
  direction?: RevealDirection;
  onDirectionChange?: (direction: RevealDirection) => void;
  /** In pixels of the rectangle. */
  arrowStepSize?: number;
  /**
   * Null or undefined leaves the picture as it is, because the controller ignores an absent state.
   */
  remoteState?: RevealerRemoteState | null;
  onRemoteStateChange?: (state: RevealerRemoteState) => void;
}

/** A remote control for a cover on another screen. */
export function RevealerRemoteSurface({
  direction = 'bottom-to-top',
  onDirectionChange,
  arrowStepSize = 100,
  remoteState,
  onRemoteStateChange,
  ...surface
}: RevealerRemoteSurfaceProps) {
  // The caller's props are spread first, so they can't replace the cursor, controller or inputs.
  return (
    <RemoteSurface
      {...surface}
      cursor="move"
      controller={RevealerRemoteSurfaceController}
      inputs={{
        setDirection: direction,
        setArrowStepSize: arrowStepSize,
        onDirectionChange,
        onRemoteStateChange,
        setRemoteState: remoteState,
      }}
    />
  );
}
