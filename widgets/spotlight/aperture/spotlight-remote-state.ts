const spotlightShapes = ['circle', 'square', 'triangle', 'heart', 'five-point-star', 'sunburst'] as const;
export type SpotlightShape = (typeof spotlightShapes)[number];

export function isSpotlightShape(value: unknown): value is SpotlightShape {
  return spotlightShapes.includes(value as SpotlightShape);
}

/** The state of a spot, as surfaces send it to each other. In CSS pixels of the sender. */
export interface SpotlightRemoteState {
  shape: SpotlightShape;
  /** Centre of the spot. */
  x: number;
  y: number;
  /** `radius` is for circles; other shapes have a width and a height. */
  radius: number;
  width: number;
  height: number;
  canvasWidth: number;
  canvasHeight: number;
}

const numbers = ['x', 'y', 'radius', 'width', 'height', 'canvasWidth', 'canvasHeight'] as const;

/** Validates a state from another surface. */
export function isSpotlightRemoteState(state: SpotlightRemoteState | null | undefined): state is SpotlightRemoteState {
  return (
    !!state &&
    isSpotlightShape(state.shape) &&
    numbers.every((name) => Number.isFinite(state[name])) &&
    Math.min(state.radius, state.width, state.height) >= 0 &&
    Math.min(state.canvasWidth, state.canvasHeight) > 0
  );
}

/** States with the same key are equal. */
export function spotlightStateKey(state: SpotlightRemoteState): string {
  return [state.shape, ...numbers.map((name) => state[name])].join('|');
}
