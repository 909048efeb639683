import type { MenuRole } from '#platform/shell';
import type { SuiteApplication } from '../application.ts';
import type { DesktopState } from '../desktop/desktop-state.ts';

/** What the system's own menu entries do. */
export function runMenuRole(role: MenuRole, desktop: DesktopState, application: SuiteApplication): void {
  const window = desktop.focused?.owner === 'suite' ? desktop.focused : undefined;
  const edit = (command: string) => window?.focusedView.run(`document.execCommand('${command}')`).catch(() => {});
  const actions: Record<MenuRole, () => void> = {
    about: () => {},
    window: () => {},
    hide: () => application.hide(),
    'hide-others': () => {
      for (const other of desktop.windows()) if (other.owner !== 'suite') other.minimize();
    },
    unhide: () => application.show(),
    quit: () => application.quit(),
    undo: () => edit('undo'),
    redo: () => edit('redo'),
    cut: () => edit('cut'),
    copy: () => edit('copy'),
    paste: () => edit('paste'),
    'select-all': () => edit('selectAll'),
    minimize: () => window?.minimize(),
    close: () => window?.close(),
    'toggle-full-screen': () => window?.setFullScreen(!window.isFullScreen()),
    front: () => desktop.activate(desktop.suiteProcessId),
    reload: () => window?.focusedView.reload(),
    'developer-tools': () => window?.focusedView.openDevTools(),
  };
  actions[role]();
}
