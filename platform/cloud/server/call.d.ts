import type { IncomingMessage } from 'node:http';
import type { Place } from '../places.ts';
/** A request, read whole. */
export interface Call extends Place {
    method: string;
    url: URL;
    headers: Readonly<Record<string, string | undefined>>;
    /** In the order of the header. A name may come twice, from cookies of two domains. */
    cookies: readonly (readonly [name: string, value: string])[];
    body: string;
}
export declare function readCall(request: IncomingMessage, place: Place): Promise<Call>;
/** The fields of a form, none for any other body. */
export declare function formOf(call: Call): URLSearchParams;
export declare function jsonOf(call: Call): Record<string, unknown>;
export declare function cookiesNamed(call: Call, name: string): readonly string[];
