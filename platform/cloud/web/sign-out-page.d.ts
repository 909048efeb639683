/*
 * Declares the builder of the sign-out page, which can do without a known user.
 */
import type { User } from '../records.ts';
import type { Call } from '../server/call.ts';
import type { Services } from '../services.ts';
import { type Markup } from './markup.ts';
export declare function signOutPage({ call, services, known, }: {
    call: Call;
    services: Services;
    known: User | undefined;
}): Markup;
