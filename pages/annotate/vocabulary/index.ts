export * from './brush-size.ts';
export * from './colors.ts';
export * from './control-bar-event.ts';
export * from './control-icons.tsx';
