export { runMainProcess } from './main-process.ts';
