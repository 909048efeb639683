import { type CloudConfig } from '#common';
import type { Credentials } from './records.ts';
/** The regions of the cloud, by the stage that the suite's configuration names; the first one comes first there too. */
export declare const regions: {
    readonly ohdev: 'us-east-2';
    readonly frdev: 'eu-central-1';
};
export type Stage = keyof typeof regions;
export type Region = (typeof regions)[Stage];
export declare const stages: readonly Stage[];
export declare function stageOf(region: Region): Stage;
/** What each region has of its own, and what there is once. */
declare const regional: readonly ['identity', 'api', 'one', 'whiteboard', 'engagement'];
declare const central: readonly ['config', 'www', 'learn', 'support', 'pictures', 'updates', 'analytics'];
type Regional = (typeof regional)[number];
type Central = (typeof central)[number];
/** `control` is the page for people who want to see the cloud fail. */
export type Service = Regional | Central | 'control';
export interface Place {
    service: Service;
    stage: Stage;
}
/**
 * Every service has a host name of its own, so each is another origin, all on one port: `identity.ohdev.cloud.localhost`.
 * The form of the names is no taste. The suite gives a hosted web app the session's cookies for the last two labels of
 * the identity server's name ("XSRF-TOKEN", "x-device-id") and the last three ("qvn:sess"). So there must be four: two
 * that the whole cloud shares and that are no public suffix, one for the region, and one for the service.
 */
export declare const domain = "cloud.localhost";
/** Where the services stand, for a cloud on one port. */
export declare class Places {
    readonly port: number;
    constructor(port: number);
    get control(): string;
    central(service: Central): string;
    /** Where the cloud has the page of one of the maker's public sites, which a start for development can't reach. */
    standIn(address: string): string | undefined;
    regional(service: Regional, stage: Stage): string;
    /** Who signs the tokens of a region; the keys stand below this address. */
    issuer(stage: Stage): string;
    /** Nothing for a name that merely leads to this machine, as an attacker's may. */
    find(host: string | undefined): Place | undefined;
    /** Whether an address is a page of the cloud. */
    has(address: string): boolean;
    /** A region's entry of the client configuration. */
    configuration(stage: Stage, { clients, keys, mixpanelToken }: Credentials): CloudConfig;
}
export {};
