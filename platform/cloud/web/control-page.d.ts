import type { Handler } from '../services.ts';
/** Where a person lets the cloud fail, and sees what the suite asked of it. `paths` are those that can fail. */
export declare function controlPage(paths: readonly string[]): Handler;
export declare const controlCloud: Handler;
