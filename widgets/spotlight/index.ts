/** The Spotlight's darkened screen and its remote control. */
export * from './aperture/spotlight-overlay.tsx';
export * from './aperture/spotlight-remote-state.ts';
export * from './remote/spotlight-remote-surface.tsx';
