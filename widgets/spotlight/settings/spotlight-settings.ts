import type { Size } from '#common';
import {
  type FieldReaders,
  type OverlaySettings,
  overlaySettingsDefaults,
  overlaySettingsReaders,
  repairSettings,
} from '#widgets/overlay';
import { sizeOfDiameter } from '../aperture/aperture.ts';
import { scaleToSurface } from '../aperture/moving-aperture.ts';
import {
  isSpotlightShape,
  type SpotlightRemoteState,
  type SpotlightShape,
} from '../aperture/spotlight-remote-state.ts';

/** Its arrow step is in percent of the spot's own size. */
export interface SpotlightSettings extends OverlaySettings {
  shape: SpotlightShape;
}

export const spotlightSettingsDefaults: SpotlightSettings = { ...overlaySettingsDefaults, shape: 'circle' };

const readers: FieldReaders<SpotlightSettings> = {
  ...overlaySettingsReaders,
  shape: (value) => (isSpotlightShape(value) ? value : undefined),
};

/** A complete, valid record out of whatever was stored. */
export function sanitizeSpotlightSettings(value: unknown): SpotlightSettings {
  return repairSettings(value, spotlightSettingsDefaults, readers);
}

/** The shapes that are offered; a label is also the last part of the shape's message id. */
export const spotlightShapeChoices = [
  { id: 'circle', label: 'circle' },
  { id: 'square', label: 'square' },
  { id: 'triangle', label: 'triangle' },
  { id: 'heart', label: 'heart' },
  { id: 'five-point-star', label: 'fivePointStar' },
  { id: 'sunburst', label: 'sunburst' },
] as const satisfies readonly { id: SpotlightShape; label: string }[];

/** CSS pixels. */
export const INITIAL_APERTURE_SIZE = 200;

/** A spot in the middle of a screen, whatever is known of its size. */
export function centredSpotlightState(
  screenWidth: number,
  screenHeight: number,
  shape: SpotlightShape = 'circle',
): SpotlightRemoteState {
  const canvasWidth = Math.max(1, Number(screenWidth) || 1);
  const canvasHeight = Math.max(1, Number(screenHeight) || 1);
  const size = sizeOfDiameter(INITIAL_APERTURE_SIZE);
  return { shape, x: canvasWidth / 2, y: canvasHeight / 2, ...size, canvasWidth, canvasHeight };
}

/** A share of the spot's size in pixels of this screen; the state may come from a surface of another size. */
export function arrowStepPixels(state: SpotlightRemoteState | null, percent: number, screen: Size): number {
  if (!state) return (INITIAL_APERTURE_SIZE * percent) / 100;
  const { radius, width } = scaleToSurface(state, screen);
  return ((state.shape === 'circle' ? 2 * radius : width) * percent) / 100;
}
