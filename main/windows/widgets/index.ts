export * from './widget-window-configurator.ts';
export * from './widget-window-notices.ts';
