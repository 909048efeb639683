import { installBridge } from '#bridge/page';
import { startPreload } from '#platform/shell/electron/page';

/** The preload script of the suite's pages on the real desktop. */
startPreload(installBridge);
