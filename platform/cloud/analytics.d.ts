import type { Handler } from './services.ts';
/** Takes events whatever they hold, as the real collection does: only the other endpoint says what is wrong. */
export declare const collectEvents: Handler;
export declare const checkEvents: Handler;
