export * from './desktop-keyboard.ts';
export { firstControls } from './focus-maps.ts';
