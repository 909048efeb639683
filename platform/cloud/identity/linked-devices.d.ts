import type { Handler } from '../services.ts';
/** Signs an app out and gives it the token that tells the maker's other apps on its computer. */
export declare const removeDevice: Handler;
/** An app says that it has signed out. It may have no token any more, so it proves itself by what it knows of itself. */
export declare const acknowledgeSignOut: Handler;
