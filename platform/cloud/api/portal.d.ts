import type { Handler } from '../services.ts';
/** What the maker's web pages ask about the school of the one who is signed in. */
export declare const permissions: Handler;
export declare const apps: Handler;
export declare const roles: Handler;
export declare const portalGraphql: Handler;
