import type { Handler } from '../services.ts';
/** Asks who is there. The whiteboard takes over a browser's session without a question. */
export declare const askForAccount: Handler;
export declare const takeAccount: Handler;
