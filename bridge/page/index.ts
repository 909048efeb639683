export { installBridge } from './install.ts';
