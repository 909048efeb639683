import type { Handler } from '../services.ts';
/** A question to the class, whose answers the teacher counts. */
export declare const engagementApp: Handler;
export declare const engagementScript: Handler;
