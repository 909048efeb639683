import type { Handler, Services } from '../services.ts';
/** The account's profile and what its apps keep there. */
export declare const profileGraphql: Handler;
export declare const suiteGraphql: Handler;
export declare const publicGraphql: Handler;
export declare function organizationPrn({ file }: Services): string;
