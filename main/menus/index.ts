export * from './app-menu.ts';
export * from './storage-notice.ts';
export * from './system-tray.ts';
