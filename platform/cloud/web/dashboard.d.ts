/*
 * Declares the handlers that show the dashboard and account pages and save the name.
 */
import type { Handler } from '../services.ts';
export declare const dashboard: Handler;
export declare const account: Handler;
export declare const changeAccount: Handler;
