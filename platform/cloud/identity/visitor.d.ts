import type { Credentials, User } from '../records.ts';
import { type Call } from '../server/call.ts';
import type { Services } from '../services.ts';
import type { Bearer } from './tokens.ts';
/** The gateway lets only the maker's own apps in. */
export declare function requireKey(call: Call, { file }: Services, ...apps: readonly (keyof Credentials['keys'])[]): void;
export declare function requireBearer(call: Call, { tokens }: Services): Promise<Bearer>;
/**
 * Apps of the maker bring an id token. Its web pages bring the session's cookies, and the anti-forgery token once more as
 * a header, which another site can neither read nor send.
 */
export declare function requireAccount(call: Call, services: Services): Promise<User>;
/** Who is signed in with this browser. */
export declare function userOfBrowser(call: Call, services: Services): User | undefined;
/** Signs a browser in: the cookies to set. */
export declare function startSession(services: Services, user: string): string[];
export declare function endSession(call: Call, { grants }: Services): string[];
/** Forms come only from the cloud's own pages, which no other site can read. */
export declare function requireOwnForm(call: Call, services: Services): URLSearchParams;
export declare function formProof({ file }: Services): string;
export declare function findUser({ file }: Services, id: string | null | undefined): User | undefined;
export declare function sameText(one: string, other: string): boolean;
/** A text that only the cloud can make. */
export declare function derive(secret: string, purpose: string): string;
