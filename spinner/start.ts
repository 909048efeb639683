import { HostKind, runningHost } from '#webcommon';

/** The same build runs in browsers and in other programs, such as the classroom panel's. */
if (runningHost() === HostKind.PANEL) await import('./panel/main.tsx');
else await import('./web.tsx');
