import type { Stage } from '../places.ts';
import type { Services } from '../services.ts';
/** An app that may ask for a sign-in, and the only addresses to which the answer goes. */
export interface Client {
    kind: 'app' | 'web' | 'whiteboard';
    id: string;
    name: string;
    redirects: readonly string[];
    /** Where a sign-out leads: done, and cancelled. */
    signOut: {
        done: readonly string[];
        cancelled: readonly string[];
    };
}
export declare function clientsOf(stage: Stage, { file, places }: Services): readonly Client[];
