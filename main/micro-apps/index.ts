export * from './third-party-app-window.ts';
