import { RemoteSurface, type RemoteSurfaceProps } from '#widgets/overlay';
import type { SpotlightRemoteState, SpotlightShape } from '../aperture/spotlight-remote-state.ts';
import { SpotlightRemoteSurfaceController } from './spotlight-remote-surface-controller.ts';

export interface SpotlightRemoteSurfaceProps extends RemoteSurfaceProps {
  shape?: SpotlightShape;
  onShapeChange?: (shape: SpotlightShape) => void;
  /** In pixels of the rectangle. */
  arrowStepSize?: number;
  hoverEnabled?: boolean;
  remoteState?: SpotlightRemoteState | null;
  onRemoteStateChange?: (state: SpotlightRemoteState) => void;
}

/** A remote control for a spot on another screen. */
export function SpotlightRemoteSurface({
  shape = 'circle',
  onShapeChange,
  arrowStepSize = 100,
  hoverEnabled = false,
  remoteState,
  onRemoteStateChange,
  ...surface
}: SpotlightRemoteSurfaceProps) {
  return (
    <RemoteSurface
      {...surface}
      cursor="crosshair"
      controller={SpotlightRemoteSurfaceController}
      inputs={{
        setShape: shape,
        setArrowStepSize: arrowStepSize,
        onShapeChange,
        setHoverEnabled: hoverEnabled,
        onRemoteStateChange,
        setRemoteState: remoteState,
      }}
    />
  );
}
