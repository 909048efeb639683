export { type DesktopHost, desktopHost } from './desktop-host.ts';
export * from './host.ts';
export * from './page-effects.ts';
export * from './page-sounds.ts';
export * from './running-host.ts';
export * from './web-host.ts';
export { workerTicks } from './worker-ticks.ts';
