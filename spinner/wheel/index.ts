export * from './spinner-wheel.tsx';
export { ROTATION_TICK, TICK } from './tick-sequence.ts';
export { type WheelSize, wheelSize, wheelSizeUnder } from './wheel-size.ts';
