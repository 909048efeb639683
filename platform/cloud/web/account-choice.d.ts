import type { Region } from '../places.ts';
import type { User } from '../records.ts';
import type { Call } from '../server/call.ts';
import type { Services } from '../services.ts';
import { type Markup } from './markup.ts';
export interface AccountChoice {
    call: Call;
    services: Services;
    /** What the person goes on to. */
    app: string;
    /** Who is signed in with this browser already. */
    known: User | undefined;
}
/** The page where a sign-in happens: one picks a teacher. */
export declare function accountChoice({ call, services, app, known }: AccountChoice): Markup;
export declare const regionNames: Readonly<Record<Region, string>>;
