export * from './app-menu.ts';
export * from './system-tray.ts';
