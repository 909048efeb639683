import { runWebApps } from './serve-web-apps.mjs';
import { findBrowser, hasDisplay } from './setup.mjs';

/** `npm run panel`: shows the Spinner and the Timer on a classroom panel, and inside the whiteboard app. */
await runWebApps(({ showPanel }, end) => showPanel(hasDisplay() ? findBrowser() : undefined, end));
