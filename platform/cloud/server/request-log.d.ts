import type { Service, Stage } from '../places.ts';
import type { Call } from './call.ts';
/** A request as the cloud saw it, secrets and all; it stays in memory. */
export interface SeenRequest {
    time: number;
    service: Service;
    stage: Stage;
    method: string;
    path: string;
    query: Readonly<Record<string, string>>;
    headers: Readonly<Record<string, string | undefined>>;
    body: string;
    /** The account's id, as far as the request tells. */
    user?: string;
    /** Absent while there is no answer. */
    status?: number;
}
export declare class RequestLog {
    #private;
    get requests(): readonly SeenRequest[];
    note(call: Call, user: string | undefined): SeenRequest;
}
