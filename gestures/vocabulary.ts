/** The state of a gesture. */
export const GesturePhase = {
  pending: 'pending',
  started: 'started',
  canceled: 'canceled',
  completed: 'completed',
} as const;
export type GesturePhase = ValueOf<typeof GesturePhase>;

/** The phase of an event within its gesture. */
export const GestureEventPhase = {
  start: 'start',
  update: 'update',
  complete: 'complete',
  cancel: 'cancel',
} as const;
export type GestureEventPhase = ValueOf<typeof GestureEventPhase>;

/** The first three are the browser's pointer types. */
export const GestureInputType = {
  mouse: 'mouse',
  touch: 'touch',
  pen: 'pen',
  keyboard: 'keyboard',
  wheel: 'wheel',
} as const;
export type GestureInputType = ValueOf<typeof GestureInputType>;

/** The number of the button that changed. */
export const PointerButton = {
  Main: 0,
  Auxiliary: 1,
  Secondary: 2,
  Fourth: 3,
  Fifth: 4,
  Eraser: 5,
} as const;
export type PointerButton = ValueOf<typeof PointerButton>;

/** Bit masks for the pressed buttons. */
export const PointerButtons = {
  None: 0,
  Primary: 1,
  Secondary: 2,
  Auxiliary: 4,
  Fourth: 8,
  Fifth: 16,
  Eraser: 32,
} as const;
export type PointerButtons = ValueOf<typeof PointerButtons>;

type ValueOf<Table> = Table[keyof Table];
