import type { Handler } from '../services.ts';
/** Gives tokens for a sign-in's code, and a new id token for a refresh token. */
export declare const giveTokens: Handler;
