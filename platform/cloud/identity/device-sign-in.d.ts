import type { Handler } from '../services.ts';
/** Begins a web session for a browser that has no login page: an app that is signed in lets it in. */
export declare const giveDeviceCode: Handler;
export declare const authorizeDevice: Handler;
/** The hidden browser's page: it leaves with the session's two cookies. */
export declare const startWebSession: Handler;
