export * from './celebration.ts';
export * from './celebration-layer.tsx';
