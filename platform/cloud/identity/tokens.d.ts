import { type JWK, type JWTPayload } from 'jose';
import type { CloudFile } from '../cloud-file.ts';
import type { Places, Stage } from '../places.ts';
/** Who asks, as an id token says it. */
export interface Bearer {
    user: string;
    device: string;
}
export interface SignedIn {
    user: string;
    stage: Stage;
    device: string;
    /** Seconds since 1970 at which the person signed in. */
    authTime: number;
}
/** Signs the cloud's tokens and checks those that come back. Each region has a key of its own. */
export declare class Tokens {
    #private;
    constructor(file: CloudFile, places: Places);
    /** What anybody may know of a region's key. */
    keySet(stage: Stage): {
        keys: JWK[];
    };
    idToken({ user, stage, device, authTime }: SignedIn, seconds: number): Promise<string>;
    /** Tells all apps of the maker on one computer that the account has been signed out there. */
    signOutToken(user: string, stage: Stage, seconds: number, claims?: JWTPayload): Promise<string>;
    /** Nothing for a token that this region didn't sign for its app, or that has expired. */
    read(token: string, stage: Stage): Promise<Bearer | undefined>;
}
