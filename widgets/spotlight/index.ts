/** The Spotlight's darkened screen, and the remote control for it. */
export * from './aperture/spotlight-overlay.tsx';
export * from './aperture/spotlight-remote-state.ts';
export * from './remote/spotlight-remote-surface.tsx';
