/*
 * Declares the handler that answers requests for the placeholder public pages.
 */
import type { Handler } from '../services.ts';
export declare const publicPage: Handler;
