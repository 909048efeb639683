import type { EventEmitter } from 'node:events';
import type { MenuItemConstructorOptions } from 'electron';
import { endpoint } from './browser.ts';
import { createDisplay, plugIn, unplug } from './screen.ts';
import { cancellable } from './strict.ts';
import { windows } from './windows.ts';

export type PermissionHandler = (
  contents: null,
  permission: string,
  answer: (isGranted: boolean) => void,
  details: object,
) => void;

/** Lets a test act as the user or the system, and records what the suite asked of the system. */
export const steer = {
  app: undefined as EventEmitter | undefined,
  power: undefined as EventEmitter | undefined,
  tray: undefined as EventEmitter | undefined,
  menu: [] as readonly MenuItemConstructorOptions[],
  applicationMenu: [] as readonly MenuItemConstructorOptions[],
  opened: [] as string[],
  scheme: undefined as { scheme: string; program: string; args: readonly string[] } | undefined,
  relaunched: undefined as readonly string[] | undefined,
  isOnline: true,
  savePath: undefined as string | undefined,
  saveDialog: undefined as object | undefined,
  clipboard: undefined as object | undefined,
  /** Of each cookie store. */
  askPermission: new Map<string | undefined, PermissionHandler>(),
};

const bounds = { x: 0, y: 0, width: 20, height: 20 };

/** The page that is seen in a window. */
const seenPage = (id: number) => {
  const window = windows.get(id);
  return (window?.views.findLast((view) => view.getVisible()) ?? window)?.webContents;
};

const deeds = {
  endpoint,
  state: () => ({
    windows: [...windows.values()].map((window) => ({
      id: window.id,
      url: window.webContents.getURL(),
      bounds: window.getBounds(),
      isVisible: window.isVisible(),
      isFocused: window.isFocused(),
      isMinimized: window.isMinimized(),
      isTransparent: window.options.transparent === true,
      clicks: window.clicks,
      level: window.level,
      views: window.views.map((view) => ({
        url: view.webContents.getURL(),
        bounds: view.getBounds(),
        isVisible: view.getVisible(),
      })),
    })),
    menu: steer.menu.map(({ label, role, type }) => label ?? role ?? type),
    opened: steer.opened,
    scheme: steer.scheme,
    system: process.argv.find((argument) => argument.startsWith('--as='))?.slice('--as='.length),
    clipboard: steer.clipboard,
    saveDialog: steer.saveDialog,
    relaunched: steer.relaunched,
  }),
  clickTray: () => steer.tray?.emit('click', { ctrlKey: false }, bounds),
  openTrayMenu: () => steer.tray?.emit('right-click', { ctrlKey: false }, bounds),
  chooseMenu: (label: string) => {
    const item = steer.menu.find((each) => each.label === label);
    (item?.click as (() => void) | undefined)?.();
  },
  /** On macOS the running application gets the address in an event. */
  openUrl: (url: string) => steer.app?.emit('open-url', cancellable(), url),
  power: (event: string) => steer.power?.emit(event),
  goOnline: (isOnline: boolean) => {
    steer.isOnline = isOnline;
  },
  saveTo: (path: string | undefined) => {
    steer.savePath = path;
  },
  plugIn: (id: number, place: Parameters<typeof createDisplay>[1], scaleFactor: number) =>
    plugIn(createDisplay(id, place, scaleFactor)),
  unplug,
  moveWindow: (id: number, place: Parameters<typeof createDisplay>[1]) => windows.get(id)?.setBounds(place),
  closeWindow: (id: number) => windows.get(id)?.close(),
  focusWindow: (id: number) => windows.get(id)?.focus(),
  mayHave: (permission: string, requestingUrl: string, partition?: string) =>
    new Promise<string>((resolve) => {
      const ask = steer.askPermission.get(partition ?? undefined);
      ask?.(null, permission, (isGranted) => resolve(isGranted ? 'granted' : 'refused'), { requestingUrl });
    }),
  fillScreen: (id: number, on: boolean) => windows.get(id)?.setFullScreen(on),
  /** Makes a page hang, or respond again. */
  hang: (id: number, isHanging: boolean) => seenPage(id)?.emit(isHanging ? 'unresponsive' : 'responsive'),
  crash: async (id: number) => {
    const page = await seenPage(id)?.ready;
    const devTools = await page?.context().newCDPSession(page);
    devTools?.send('Page.crash').catch(() => {});
  },
};

export type Deeds = typeof deeds;

process.on('message', async ({ call, deed, args }: { call: number; deed: keyof Deeds; args: never[] }) => {
  try {
    const value = await (deeds[deed] as (...given: never[]) => unknown)(...args);
    process.send?.({ call, value: typeof value === 'boolean' ? undefined : value });
  } catch (error) {
    process.send?.({ call, error: `${error}` });
  }
});
