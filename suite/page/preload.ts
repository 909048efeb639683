import { installBridge } from '#bridge/page';
import { startPreload } from '#platform/shell/electron/page';

/** Runs in every page of the suite where each window is one of the system. */
startPreload(installBridge);
