/** The Revealer's cover, and the remote control for it. */
export * from './cover/revealer-overlay.tsx';
export * from './cover/revealer-remote-state.ts';
export * from './remote/revealer-remote-surface.tsx';
