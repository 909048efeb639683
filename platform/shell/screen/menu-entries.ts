import type { MenuRole, Platform } from '#platform/shell';
import type { DrawnMenuItem } from '#platform/shell/wire';
import type { MenuEntry } from './menu.ts';

/** The system's own words for the entries that it knows. */
const roleLabels: Record<MenuRole, string> = {
  about: 'About',
  hide: 'Hide',
  'hide-others': 'Hide Others',
  unhide: 'Show All',
  quit: 'Quit',
  undo: 'Undo',
  redo: 'Redo',
  cut: 'Cut',
  copy: 'Copy',
  paste: 'Paste',
  'select-all': 'Select All',
  minimize: 'Minimize',
  close: 'Close',
  'toggle-full-screen': 'Toggle Full Screen',
  front: 'Bring All to Front',
  window: 'Window',
  reload: 'Reload',
  'developer-tools': 'Toggle Developer Tools',
};

/** A menu of the main process as the screen shows it. */
export function menuEntries(
  items: readonly DrawnMenuItem[],
  platform: Platform,
  choose: (choice: number) => void,
): MenuEntry[] {
  return items
    .filter((item) => item.visible !== false)
    .map((item) => ({
      separator: item.type === 'separator',
      label: labelOf(item),
      keys: item.accelerator && acceleratorText(item.accelerator, platform),
      disabled: item.enabled === false,
      checked: item.type === 'checkbox' ? item.checked === true : undefined,
      submenu: item.submenu && menuEntries(item.submenu, platform, choose),
      run: () => choose(item.choice),
    }));
}

export function labelOf({ label, role }: Pick<DrawnMenuItem, 'label' | 'role'>): string {
  return label ?? (role ? roleLabels[role] : '');
}

const signs: Record<string, string> = { command: '⌘', control: '⌃', alt: '⌥', option: '⌥', shift: '⇧' };

export function acceleratorText(accelerator: string, platform: Platform): string {
  const mac = platform === 'darwin';
  const keys = accelerator.split('+').map((key) => {
    const name = key.toLowerCase().replace(/^(commandorcontrol|cmdorctrl)$/, mac ? 'command' : 'control');
    const full = name.replace(/^cmd$/, 'command').replace(/^ctrl$/, 'control');
    if (mac) return signs[full] ?? key.toUpperCase();
    return full === 'control' ? 'Ctrl' : key;
  });
  return keys.join(mac ? '' : '+');
}
