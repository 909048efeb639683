export const spotlightShapes = ['circle', 'square', 'triangle', 'heart', 'five-point-star', 'sunburst'] as const;
export type SpotlightShape = (typeof spotlightShapes)[number];

export function isSpotlightShape(value: unknown): value is SpotlightShape {
  return spotlightShapes.includes(value as SpotlightShape);
}

/** A spot as one surface tells it to another: in CSS pixels of the surface that sends it. */
export interface SpotlightRemoteState {
  shape: SpotlightShape;
  /** The centre. */
  x: number;
  y: number;
  /** A circle's size; every other shape has a box. */
  radius: number;
  width: number;
  height: number;
  canvasWidth: number;
  canvasHeight: number;
}

const numbers = ['x', 'y', 'radius', 'width', 'height', 'canvasWidth', 'canvasHeight'] as const;

/** Whether a state that came from elsewhere can be shown. */
export function isSpotlightRemoteState(state: SpotlightRemoteState | null | undefined): state is SpotlightRemoteState {
  return (
    !!state &&
    isSpotlightShape(state.shape) &&
    numbers.every((name) => Number.isFinite(state[name])) &&
    Math.min(state.radius, state.width, state.height) >= 0 &&
    Math.min(state.canvasWidth, state.canvasHeight) > 0
  );
}

/** Two states with the same key are the same state. */
export function spotlightStateKey(state: SpotlightRemoteState): string {
  return [state.shape, ...numbers.map((name) => state[name])].join('|');
}
