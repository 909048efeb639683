import type { Handler } from '../services.ts';
export declare const askToSignOut: Handler;
/**
 * The app gets a token for the maker's other apps. A browser that isn't signed in can't have one made, so the app is
 * asked to remove itself, for which it gets the token.
 */
export declare const signOut: Handler;
