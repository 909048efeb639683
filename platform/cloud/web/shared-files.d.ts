import { type Answer } from '../server/answers.ts';
/** What the pages of all services use stands on each of them. */
export declare function sharedFile(path: string): Answer | undefined;
