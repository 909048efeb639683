import type { Places } from '../places.ts';
import type { Answer } from './answers.ts';
import type { Call } from './call.ts';
/** What a page of another origin may read and send. */
export declare function crossOriginHeaders(call: Call, places: Places): Record<string, string>;
/** Answers the question that a browser asks before another origin's request. */
export declare function preflight(call: Call, places: Places): Answer;
