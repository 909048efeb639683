import type { Service } from '../places.ts';
import type { Handler } from '../services.ts';
/** `HEAD` asks for what `GET` would answer. */
export declare function findHandler(service: Service, method: string, path: string): Handler | undefined;
