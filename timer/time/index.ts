export * from './duration.ts';
export * from './spoken.ts';
