export { UpdateManager } from './update-manager.ts';
