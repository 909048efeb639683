/** The Revealer's cover and its remote control. */
export * from './cover/revealer-overlay.tsx';
export * from './cover/revealer-remote-state.ts';
export * from './remote/revealer-remote-surface.tsx';
