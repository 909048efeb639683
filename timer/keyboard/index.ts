export * from './desktop-keyboard.ts';
export { firstControls } from './focus-maps.ts';
export { drawerControls } from './focus-orders.ts';
