export { FileOutput } from './file-output.ts';
export { startMainLog } from './main-log.ts';
