import type { Records } from './records.ts';
/** What a new cloud begins with: keys and client ids of its own, one school and two teachers, one in each region. */
export declare function firstRecords(): Promise<Records>;
/** Below the range from which systems take the ports of outgoing connections, so it is free at the next start too. */
export declare function randomPort(): number;
