export { type TimeControls, TimeFields, type Typed } from './countdown/time-fields.tsx';
export * from './timer-face.tsx';
