import { type Call } from '../server/call.ts';
import type { Services } from '../services.ts';
/** The account that a request belongs to, as far as it tells, for the log and for failures of one account. Proves nothing. */
export declare function whoAsks(call: Call, services: Services): string | undefined;
