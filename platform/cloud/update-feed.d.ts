import type { Handler } from './services.ts';
/** Offers no version that anybody could install: every copy of the suite is up to date. */
export declare const latestRelease: Handler;
