import { type Server } from 'node:http';
import type { Lifetimes, Services } from './services.ts';
export declare const settingsName = "settings.json";
export interface RunningCloud {
    services: Services;
    server: Server;
    settingsFile: string;
}
/** Runs the cloud of a folder in this process, unless another process does already. */
export declare function runCloud(folder: string, lifetimes?: Partial<Lifetimes>): Promise<RunningCloud | undefined>;
export declare function endCloud({ server, services }: RunningCloud): Promise<void>;
/**
 * Calls back as soon as the cloud at a port has gone away, and answers how to stop listening for that. Answers `stranger`
 * when another program is there, and `nobody` when there is no connection.
 */
export declare function followCloud(port: number, id: string, gone: () => void): Promise<(() => void) | 'stranger' | 'nobody'>;
