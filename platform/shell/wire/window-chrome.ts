import type { Rect } from '#common';
import type { Platform } from '#platform/shell';
import type { WindowOwner } from './screen.ts';

/** Where the server listens. A page's socket adds its ticket: `/.tessaro/page?ticket=…`. */
export const socketPaths = { screen: '/.tessaro/screen', page: '/.tessaro/page' } as const;

/** What the system's own furniture takes of a display, in pixels. */
const systemBars = { taskbar: 48, menuBar: 26, dock: 76 };

/** The height of a window's title bar, and of the address line that a browser window has below it. */
const titleBars = { win32: 32, linux: 32, darwin: 28 };
const addressLine = 40;

/** What the taskbar, or the menu bar and the dock, leave free. Every display has a taskbar and a menu bar, only the first the dock. */
export function workAreaOf(platform: Platform, bounds: Rect, primary: boolean): Rect {
  if (platform !== 'darwin') return { ...bounds, height: bounds.height - systemBars.taskbar };
  const taken = systemBars.menuBar + (primary ? systemBars.dock : 0);
  return { ...bounds, y: bounds.y + systemBars.menuBar, height: bounds.height - taken };
}

/** How much of a window's height lies above its page. The frame takes nothing of the other sides. */
export function headHeight(
  platform: Platform,
  window: { frame: boolean; fullScreen: boolean; owner: WindowOwner },
): number {
  if (!window.frame || window.fullScreen) return 0;
  return titleBars[platform] + (window.owner === 'browser' ? addressLine : 0);
}
