import { HostKind, runningHost } from '#webcommon';

/** The same build runs in a browser and in the programs of others. */
if (runningHost() === HostKind.PANEL) await import('./panel/main.tsx');
else await import('./web.tsx');
