import { json } from './server/answers.ts';
import type { Handler } from './services.ts';

/** Offers no version that anybody could install: every copy of the suite is up to date. */
export const latestRelease: Handler = () => json({ version: '0.0.0', files: [] });
