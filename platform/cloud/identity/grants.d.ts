import type { CloudFile } from '../cloud-file.ts';
import type { Stage } from '../places.ts';
/** What a secret text stands for. */
interface GrantData {
    /** A sign-in on its way from the browser to an app. */
    code: {
        user: string;
        stage: Stage;
        clientId: string;
        redirectUri: string;
        device: string;
        authTime: number;
    };
    /** An app that stays signed in. */
    refresh: {
        user: string;
        stage: Stage;
        device: string;
        authTime: number;
    };
    /** A web session on its way into a browser without a login page; a signed-in app lets it in by the user code. */
    device: {
        stage: Stage;
        userCode: string;
        user?: string;
        device?: string;
    };
    /** A browser that is signed in. */
    session: {
        user: string;
    };
}
export type GrantKind = keyof GrantData;
export interface Grant<Kind extends GrantKind = GrantKind> {
    kind: Kind;
    /** Milliseconds since 1970. */
    expires: number;
    data: GrantData[Kind];
}
/** Codes, tokens and sessions. The file holds only their hashes, so nobody signs in with what it says. */
export declare class Grants {
    #private;
    constructor(file: CloudFile);
    issue<Kind extends GrantKind>(kind: Kind, data: GrantData[Kind], seconds: number): string;
    /** Also one that has expired; see `isValid`. */
    find<Kind extends GrantKind>(kind: Kind, secret: string | undefined): Grant<Kind> | undefined;
    /** What a valid grant stands for. It's gone afterwards. */
    redeem<Kind extends GrantKind>(kind: Kind, secret: string | undefined): GrantData[Kind] | undefined;
    /** Lets a signed-in app's user into the web session that waits under the user code. */
    approve(stage: Stage, userCode: string, user: string, device: string): boolean;
    /** Ends the stay of a user's apps, of one device or of all. */
    endStay(user: string, device?: string): void;
}
export declare function isValid(grant: Grant): boolean;
/** Without vowels and digits that are easily mistaken, as people may have to type it. */
export declare function newUserCode(): string;
export {};
