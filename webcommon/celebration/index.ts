export * from './celebration.ts';
export * from './celebration-layer.tsx';
export * from './load-celebration.ts';
