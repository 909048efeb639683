export * from './timer-face.tsx';
