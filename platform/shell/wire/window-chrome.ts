import type { Rect } from '#common';
import type { Platform } from '#platform/shell';
import type { WindowOwner } from './screen.ts';

/** The paths of the server's WebSockets. A page adds its ticket: `/.tessaro/page?ticket=…`. */
export const socketPaths = { screen: '/.tessaro/screen', page: '/.tessaro/page' } as const;

/** The height of the system's bars (pixels). */
const systemBars = { taskbar: 48, menuBar: 26, dock: 76 };

/** The height of a window's title bar, and of the address line that a browser window has below it. */
const titleBars = { win32: 32, linux: 32, darwin: 28 };
const addressLine = 40;

/**
 * Returns the part of a display that the system's bars leave free. Every display has a taskbar, or a menu bar, but only
 * the first one has the dock.
 */
export function workAreaOf(platform: Platform, bounds: Rect, primary: boolean): Rect {
  if (platform !== 'darwin') return { ...bounds, height: bounds.height - systemBars.taskbar };
  const taken = systemBars.menuBar + (primary ? systemBars.dock : 0);
  return { ...bounds, y: bounds.y + systemBars.menuBar, height: bounds.height - taken };
}

/** Returns the height of a window's frame above its page. At the other sides, the frame takes no space. */
export function headHeight(
  platform: Platform,
  window: { frame: boolean; fullScreen: boolean; owner: WindowOwner },
): number {
  if (!window.frame || window.fullScreen) return 0;
  return titleBars[platform] + (window.owner === 'browser' ? addressLine : 0);
}
