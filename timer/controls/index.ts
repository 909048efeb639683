export * from './play-controls.tsx';
