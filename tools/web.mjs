import { runWebApps } from './serve-web-apps.mjs';

/** `npm run web`: serves the Spinner and the Timer as web pages. */
await runWebApps(({ serveWebApps }) => serveWebApps());
