import type { WindowOptions } from '#platform/shell';
import type { DesktopState } from '../desktop/desktop-state.ts';
import type { Owner, VirtualWindow } from '../desktop/window.ts';

/** The cookie store of the system browser, which the suite's pages never share. */
export const systemBrowserPartition = 'system-browser';

/** The system browser: framed windows for addresses that the suite hands to the system. */
export class SystemBrowser {
  readonly #desktop: DesktopState;
  readonly #open: (options: WindowOptions, owner: Owner) => VirtualWindow;

  constructor(desktop: DesktopState, open: (options: WindowOptions, owner: Owner) => VirtualWindow) {
    this.#desktop = desktop;
    this.#open = open;
  }

  /** Answers whether it is an address for a browser. */
  open(url: string): boolean {
    if (!isWebAddress(url)) return false;
    const owner: Owner = { owner: 'browser', processId: this.#desktop.suiteProcessId + 2, className: 'BrowserWindow' };
    const { width, height } = this.#desktop.displays.primary().workArea;
    const bounds = { width: Math.min(1024, 0.9 * width), height: Math.min(720, 0.9 * height) };
    const window = this.#open({ title: new URL(url).host, bounds, page: { partition: systemBrowserPartition } }, owner);
    window.page.on('window-open', (wanted) => this.open(wanted.url));
    void window.page.load(url);
    return true;
  }

  /** What a person has typed into the address line of one of its windows. */
  go(window: VirtualWindow | undefined, typed: string): void {
    const address = completeAddress(typed.trim());
    if (window?.owner === 'browser' && isWebAddress(address)) void window.page.load(address);
  }
}

function isWebAddress(address: string): boolean {
  return /^https?:/i.test(address) && URL.canParse(address);
}

/** People leave out the scheme. Names of this machine seldom have a certificate. */
function completeAddress(typed: string): string {
  if (/^[a-z]+:\/\//i.test(typed)) return typed;
  const isLocal = /^(localhost|[\w.-]+\.localhost|[\d.]+|\[.*\])(:|\/|$)/i.test(typed);
  return `${isLocal ? 'http' : 'https'}://${typed}`;
}
