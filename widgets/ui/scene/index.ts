export * from './camera-rig.ts';
export * from './felt.tsx';
export * from './idle-frame-detector.ts';
export * from './physics.tsx';
export * from './ring-boxes.ts';
export * from './ring-wall.tsx';
export * from './scene-canvas.tsx';
export * from './studio-light.tsx';
export type { Vector } from './vector.ts';
