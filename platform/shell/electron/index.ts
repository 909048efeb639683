/** The desktop shell that uses real windows of the system. Runs in Electron's main process. */
import type { Platform, Shell } from '#platform/shell';
import { type ApplicationFacts, SystemApplication } from './application.ts';
import { createChannels } from './channels.ts';
import { CloudRequests } from './cloud-requests.ts';
import { MacDesktop } from './native/mac-desktop.ts';
import { WindowsDesktop } from './native/windows-desktop.ts';
import { OwnPages } from './own-pages.ts';
import { PageSessions } from './sessions.ts';
import { SystemCapture } from './system/capture.ts';
import { SystemClipboard, SystemDialogs, SystemEncryption } from './system/dialogs.ts';
import { SystemDisplays } from './system/displays.ts';
import { SystemMenus, SystemTrays } from './system/menus.ts';
import { SystemPower } from './system/power.ts';
import type { SystemView } from './view.ts';
import { SystemWindows } from './windows.ts';

export interface ElectronShellOptions extends ApplicationFacts {
  /** The system whose behaviour the suite follows. */
  platform: Platform;
  /** The script that gives the suite's pages their bridge. */
  preload: string;
  /** The folder of the suite's own pages. */
  pages: string;
  /** Whether an address belongs to the cloud, to which the suite's own pages may send requests. */
  isCloud: (url: string) => boolean;
}

export interface ElectronShell extends Shell {
  /** To be called when the program that started the suite wants it to end. The suite is told, and quits. */
  endSession(): void;
}

/** How long the suite may take to quit after `endSession`. */
const quitTimeout = 10_000;

/**
 * Must be called before the application is ready, because the scheme of the suite's pages has to be registered by then.
 */
export function createElectronShell(options: ElectronShellOptions): ElectronShell {
  const { platform, preload } = options;
  const known = new Map<number, SystemView>();
  const pages = new OwnPages(options.pages);
  const sessions = new PageSessions({ pages, known, cloudRequests: new CloudRequests(pages, options.isCloud) });
  const displays = new SystemDisplays();
  const power = new SystemPower();
  const application = new SystemApplication(options);
  const mac = process.platform === 'darwin' ? loadMac() : undefined;
  const windows = new SystemWindows({ platform, preload, pages, known, sessions, mac, power }, displays);
  const desktop = mac ?? new WindowsDesktop((handle) => windows.hasHandle(handle));
  application.whenReady().then(
    () => {
      application.listen();
      displays.listen();
      power.listen();
      desktop.listen();
    },
    (error) => console.error('The system did not get ready:', error),
  );
  return {
    platform,
    application,
    windows,
    desktop,
    sessions,
    channels: createChannels(known),
    displays,
    power,
    trays: new SystemTrays(),
    menus: new SystemMenus(),
    dialogs: new SystemDialogs(),
    clipboard: new SystemClipboard(),
    capture: new SystemCapture(),
    encryption: new SystemEncryption(),
    endSession() {
      setTimeout(() => application.exit(), quitTimeout).unref();
      if (power.listenerCount('shutdown') > 0) power.shutDown();
      else application.quit();
    },
  };
}

/** Returns undefined if the system's objects can't be loaded. The suite then runs with fewer functions. */
function loadMac(): MacDesktop | undefined {
  try {
    return new MacDesktop();
  } catch (error) {
    console.error('What the system knows beyond the suite’s own windows can’t be reached:', error);
    return undefined;
  }
}
