export * from './loader.tsx';
