export { type DesktopHost, desktopHost } from './desktop-host.ts';
export * from './host.ts';
