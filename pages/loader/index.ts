export * from './loader.tsx';
export { default as logo } from './quilvane-mark.svg';
