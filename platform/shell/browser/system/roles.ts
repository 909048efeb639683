import type { MenuRole } from '#platform/shell';
import type { DeskApplication } from '../application.ts';
import type { Desk } from '../desk/desk.ts';

/** What the system's own menu entries do. */
export function playRole(role: MenuRole, desk: Desk, application: DeskApplication): void {
  const window = desk.focused?.owner === 'suite' ? desk.focused : undefined;
  const edit = (command: string) => window?.focusedView.run(`document.execCommand('${command}')`).catch(() => {});
  const actions: Record<MenuRole, () => void> = {
    about: () => {},
    window: () => {},
    hide: () => application.hide(),
    'hide-others': () => {
      for (const other of desk.windows()) if (other.owner !== 'suite') other.minimize();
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
    front: () => desk.activate(desk.suiteProcessId),
    reload: () => window?.focusedView.reload(),
    'developer-tools': () => window?.focusedView.openDevTools(),
  };
  actions[role]();
}
