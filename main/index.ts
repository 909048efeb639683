export { loadDeploymentSettings } from './configuration/index.ts';
export { runMainProcess } from './start-up/index.ts';
