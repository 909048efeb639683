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

/** `arrowStepSize` is a percentage of the spot's size. */
export interface SpotlightSettings extends OverlaySettings {
  shape: SpotlightShape;
}

export const spotlightSettingsDefaults: SpotlightSettings = { ...overlaySettingsDefaults, shape: 'circle' };

const readers: FieldReaders<SpotlightSettings> = {
  ...overlaySettingsReaders,
  shape: (value) => (isSpotlightShape(value) ? value : undefined),
};

/** Repairs a stored record. */
export function sanitizeSpotlightSettings(value: unknown): SpotlightSettings {
  return repairSettings(value, spotlightSettingsDefaults, readers);
}

/** The shapes to choose from. The label is the last part of the message id. */
export const spotlightShapeChoices = [
  { id: 'circle', label: 'circle' },
  { id: 'square', label: 'square' },
  { id: 'triangle', label: 'triangle' },
  { id: 'heart', label: 'heart' },
  { id: 'five-point-star', label: 'fivePointStar' },
  { id: 'sunburst', label: 'sunburst' },
] as const satisfies readonly { id: SpotlightShape; label: string }[];

/** In CSS pixels. */
export const INITIAL_APERTURE_SIZE = 200;

/** The state of a spot in the centre of the screen, even if the screen's size isn't known. */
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

/**
 * Converts a percentage of the spot's size to pixels of this screen. The state may come from a surface of another size.
 */
export function arrowStepPixels(state: SpotlightRemoteState | null, percent: number, screen: Size): number {
  if (!state) return (INITIAL_APERTURE_SIZE * percent) / 100;
  const { radius, width } = scaleToSurface(state, screen);
  return ((state.shape === 'circle' ? 2 * radius : width) * percent) / 100;
}
