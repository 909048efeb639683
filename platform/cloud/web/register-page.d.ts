/*
 * Declares the account form's builder and its input: the request, the services, earlier entries
 * and a problem.
 */
import type { Call } from '../server/call.ts';
import type { Services } from '../services.ts';
import { type Markup } from './markup.ts';
export interface Registration {
    call: Call;
    services: Services;
    given?: URLSearchParams;
    problem?: string;
}
export declare function registerPage({ call, services, given, problem }: Registration): Markup;
