import { type Server } from 'node:http';
import type { Services } from '../services.ts';
/** Other copies of the suite keep a request open here: while it lasts, the cloud runs; when it breaks, it is gone. */
export declare const presencePath = "/presence";
export declare const identityHeader = "quilvane-cloud";
/** The cloud's server. It answers nothing until it is given its services, which need to know its port. */
export declare function createCloudServer(services: () => Services): Server;
