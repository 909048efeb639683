import type { MenuItem, MenuRole, Platform } from '#platform/shell';
import type { SuiteApplication } from '../application.ts';
import type { DesktopState } from '../desktop/desktop-state.ts';
import { systemTexts } from './system-texts.ts';

/** The system's own label, keys and action of a menu entry. */
export interface RoleEntry {
  label: string;
  accelerator?: string;
  submenu?: readonly MenuItem[];
  run?: () => void;
}

/** Zoom factor of one step. Two steps enlarge a page by a fifth, as in browsers. */
const zoomStep = 1.2 ** 0.5;
const zoomLimits = { min: 0.5, max: 3 };

export function menuRoles(
  desktop: DesktopState,
  application: SuiteApplication,
  showAbout: () => void,
): Record<MenuRole, RoleEntry> {
  const { name } = application;
  const mac = desktop.platform === 'darwin';
  const texts = systemTexts(application.preferredLanguages());
  const onMac = (accelerator: string) => (mac ? { accelerator } : {});
  const window = () => (desktop.focused?.owner === 'suite' ? desktop.focused : undefined);
  const page = () => window()?.focusedView;
  const edit = (command: string) => () =>
    void page()
      ?.run(`document.execCommand('${command}')`)
      .catch(() => {});
  const zoom = (factor: number) => () => {
    const view = page();
    view?.setZoom(Math.min(zoomLimits.max, Math.max(zoomLimits.min, view.zoom() * factor)));
  };
  return {
    about: { label: `About ${name}`, run: showAbout },
    services: { label: texts.services, submenu: [{ label: texts['no-services'], enabled: false }] },
    hide: { label: `Hide ${name}`, ...onMac('Command+H'), run: () => application.hide() },
    'hide-others': {
      label: texts['hide-others'],
      ...onMac('Alt+Command+H'),
      run() {
        for (const other of desktop.windows()) if (!other.isOfSuite) other.minimize();
      },
    },
    unhide: { label: texts.unhide, run: () => application.show() },
    quit: { label: mac ? `Quit ${name}` : 'Exit', ...onMac('Command+Q'), run: () => application.quit() },
    edit: { label: 'Edit' },
    undo: { label: texts.undo, accelerator: 'CommandOrControl+Z', run: edit('undo') },
    redo: { label: texts.redo, accelerator: mac ? 'Shift+Command+Z' : 'Control+Y', run: edit('redo') },
    cut: { label: texts.cut, accelerator: 'CommandOrControl+X', run: edit('cut') },
    copy: { label: texts.copy, accelerator: 'CommandOrControl+C', run: edit('copy') },
    paste: { label: texts.paste, accelerator: 'CommandOrControl+V', run: edit('paste') },
    delete: { label: texts.delete, run: edit('delete') },
    'select-all': { label: texts['select-all'], accelerator: 'CommandOrControl+A', run: edit('selectAll') },
    reload: { label: 'Reload', accelerator: 'CommandOrControl+R', run: () => page()?.reload() },
    'developer-tools': {
      label: texts['developer-tools'],
      accelerator: mac ? 'Alt+Command+I' : 'Control+Shift+I',
      run() {
        const view = page();
        if (view?.isDevToolsOpen()) view.closeDevTools();
        else view?.openDevTools();
      },
    },
    'actual-size': { label: texts['actual-size'], accelerator: 'CommandOrControl+0', run: () => page()?.setZoom(1) },
    'zoom-in': { label: texts['zoom-in'], accelerator: 'CommandOrControl+Plus', run: zoom(zoomStep) },
    'zoom-out': { label: texts['zoom-out'], accelerator: 'CommandOrControl+-', run: zoom(1 / zoomStep) },
    'toggle-full-screen': {
      label: texts['toggle-full-screen'],
      accelerator: mac ? 'Control+Command+F' : 'F11',
      run: () => window()?.setFullScreen(!window()?.isFullScreen()),
    },
    window: { label: 'Window' },
    minimize: { label: texts.minimize, ...onMac('Command+M'), run: () => window()?.minimize() },
    close: { label: mac ? texts['close-window'] : 'Close', ...onMac('Command+W'), run: () => window()?.close() },
    front: { label: 'Bring All to Front', run: () => void desktop.activate(desktop.suiteProcessId) },
    help: { label: 'Help' },
  };
}

const separator: MenuItem = { type: 'separator' };

const roles = (...names: readonly MenuRole[]): readonly MenuItem[] => names.map((role) => ({ role }));

/** Returns the application menu until the suite sets its own. macOS always has one, so that the user can quit. */
export function defaultMenu(platform: Platform, name: string): readonly MenuItem[] | undefined {
  if (platform !== 'darwin') return undefined;
  return [
    {
      label: name,
      submenu: [
        ...roles('about'),
        separator,
        ...roles('services'),
        separator,
        ...roles('hide', 'hide-others', 'unhide'),
        separator,
        ...roles('quit'),
      ],
    },
    {
      role: 'edit',
      submenu: [...roles('undo', 'redo'), separator, ...roles('cut', 'copy', 'paste', 'delete', 'select-all')],
    },
    {
      label: 'View',
      submenu: [...roles('actual-size', 'zoom-in', 'zoom-out'), separator, ...roles('toggle-full-screen')],
    },
    { role: 'window', submenu: [...roles('minimize', 'close'), separator, ...roles('front')] },
  ];
}
