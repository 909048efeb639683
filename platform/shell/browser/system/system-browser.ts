import { liesWithin, type Rect } from '#common';
import type { WindowOptions } from '#platform/shell';
import type { DesktopState } from '../desktop/desktop-state.ts';
import type { Owner, VirtualWindow } from '../desktop/window.ts';

/** The cookie store of the system browser, which the suite's pages never share. */
export const systemBrowserPartition = 'system-browser';

/** Maximum length of a window's history. A page may add thousands of entries in a moment. */
const remembered = 50;

/** Offset of a new window from the one before. */
const offset = 32;

/** The system browser: framed windows for addresses that the suite hands to the system. */
export class SystemBrowser {
  readonly #desktop: DesktopState;
  readonly #open: (options: WindowOptions, owner: Owner) => VirtualWindow;
  /** The history of each window, the present address last. */
  readonly #visited = new Map<VirtualWindow, readonly string[]>();

  constructor(desktop: DesktopState, open: (options: WindowOptions, owner: Owner) => VirtualWindow) {
    this.#desktop = desktop;
    this.#open = open;
  }

  /** Opens an address in a new window. Returns false if it isn't a web address. */
  open(url: string): boolean {
    if (!isWebAddress(url)) return false;
    const owner: Owner = { owner: 'browser', processId: this.#desktop.suiteProcessId + 2, className: 'BrowserWindow' };
    const page = { partition: systemBrowserPartition };
    const window = this.#open({ title: new URL(url).host, bounds: this.#nextBounds(), page }, owner);
    this.#visited.set(window, []);
    window.once('closed', () => this.#visited.delete(window));
    window.page.on('window-open', (wanted) => this.open(wanted.url));
    window.page.on('navigated', (address) => this.#note(window, address));
    // A page that leads to a program has done its work, for example after a sign-in. It would only hide the desktop.
    window.page.on('load-failed', (failure) => isWebAddress(failure.url) || window.destroy());
    void window.page.load(url);
    return true;
  }

  /** Loads what the user has typed into the address line of a window. */
  go(window: VirtualWindow | undefined, typed: string): void {
    const address = completeAddress(typed.trim());
    if (window?.owner === 'browser' && isWebAddress(address)) void window.page.load(address);
  }

  canGoBack(window: VirtualWindow): boolean {
    return (this.#visited.get(window)?.length ?? 0) > 1;
  }

  goBack(window: VirtualWindow | undefined): void {
    const [previous, ...after] = window ? (this.#visited.get(window)?.slice(-2) ?? []) : [];
    if (!window || previous === undefined || after.length === 0) return;
    this.#visited.set(window, this.#visited.get(window)!.slice(0, -2));
    void window.page.load(previous);
  }

  #note(window: VirtualWindow, address: string): void {
    const visited = this.#visited.get(window);
    if (visited && visited.at(-1) !== address) this.#visited.set(window, [...visited, address].slice(-remembered));
  }

  /**
   * Returns the bounds for a new window: slightly offset from the newest one, or centred if there is none or no more
   * room.
   */
  #nextBounds(): Partial<Rect> {
    const { workArea } = this.#desktop.displays.primary();
    const size = {
      width: Math.round(Math.min(1024, 0.9 * workArea.width)),
      height: Math.round(Math.min(720, 0.9 * workArea.height)),
    };
    const newest = [...this.#visited.keys()].at(-1)?.normalBounds();
    if (!newest) return size;
    const next = { x: newest.x + offset, y: newest.y + offset, ...size };
    return liesWithin(next, workArea) ? next : { ...next, x: workArea.x + offset, y: workArea.y + offset };
  }
}

function isWebAddress(address: string): boolean {
  return /^https?:/i.test(address) && URL.canParse(address);
}

/** Adds the scheme if the user has left it out: `http` for names of this machine, which seldom have a certificate. */
function completeAddress(typed: string): string {
  if (/^[a-z]+:\/\//i.test(typed)) return typed;
  const isLocal = /^(localhost|[\w.-]+\.localhost|[\d.]+|\[.*\])(:|\/|$)/i.test(typed);
  return `${isLocal ? 'http' : 'https'}://${typed}`;
}
