export * from './emitter.ts';
export * from './geometry.ts';
