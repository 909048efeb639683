import type { JWTPayload } from 'jose';
import type { DeploymentSettings, Remover } from '#common';
import type { User } from './records.ts';
import type { FailRule } from './server/failures.ts';
import type { SeenRequest } from './server/request-log.ts';
import type { Lifetimes } from './services.ts';
export interface CloudOptions {
    /** Where the cloud keeps its file. Without it the cloud has a new folder, which ends with it. */
    folder?: string;
    /** In seconds. */
    lifetimes?: Partial<Lifetimes>;
}
/** A cloud in this process, for tests. */
export interface Cloud {
    /** The page from which people let it fail. */
    address: string;
    /** What a suite that uses this cloud needs to know, and the file that says it. */
    settings: DeploymentSettings;
    settingsFile: string;
    /** The first lives in "us-east-2", the second in "eu-central-1". */
    users: readonly User[];
    /** Holds for what is handed out from now on. */
    lifetimes: Lifetimes;
    /** Makes requests fail until the rule is spent or taken back. */
    fail(rule: FailRule): Remover;
    /** All requests so far, or those of one path, the oldest first. */
    requests(path?: string): readonly SeenRequest[];
    /** Opens a sign-in address as a browser does, chooses the account, and answers the address that the browser is sent to. */
    signIn(address: string, user: User): Promise<string>;
    /** The same for a sign-out address, in a browser where the account is signed in; without one nobody is. */
    signOut(address: string, user?: User): Promise<string>;
    /** What another app of the maker writes for all apps when the account is signed out there. `claims` replace its own. */
    signOutTokenFor(user: User, claims?: JWTPayload): Promise<string>;
    /** Makes the account's refresh tokens invalid. */
    endSignIns(user: User): void;
    stop(): Promise<void>;
}
export declare function startCloud({ folder, lifetimes }?: CloudOptions): Promise<Cloud>;
