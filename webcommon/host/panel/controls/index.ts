export * from './arrow-keys.ts';
export * from './avatar-menu.tsx';
export * from './zoom-menu.tsx';
