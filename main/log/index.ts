export { startMainLog } from './main-log.ts';
