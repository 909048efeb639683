export * from './desktop-keyboard.ts';
export { controlsOf } from './focus-orders.ts';
