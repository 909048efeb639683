import type { Platform } from '#platform/shell';
import type { DrawnMenuItem } from '#platform/shell/wire';
import type { MenuEntry } from './menu.ts';

/** Converts a menu of the main process to the screen's entries. */
export function menuEntries(
  items: readonly DrawnMenuItem[],
  platform: Platform,
  choose: (choice: number) => void,
): MenuEntry[] {
  return items
    .filter((item) => item.visible !== false)
    .map((item) => ({
      separator: item.type === 'separator',
      label: item.label,
      keys: item.accelerator && acceleratorText(item.accelerator, platform),
      disabled: item.enabled === false,
      checked: item.type === 'checkbox' ? item.checked === true : undefined,
      submenu: item.submenu && menuEntries(item.submenu, platform, choose),
      run: () => choose(item.choice),
    }));
}

const signs: Record<string, string> = { command: '⌘', control: '⌃', alt: '⌥', option: '⌥', shift: '⇧' };

export function acceleratorText(accelerator: string, platform: Platform): string {
  const mac = platform === 'darwin';
  const keys = accelerator.split('+').map((key) => {
    if (key === 'Plus') return '+';
    const name = key.toLowerCase().replace(/^(commandorcontrol|cmdorctrl)$/, mac ? 'command' : 'control');
    const full = name.replace(/^cmd$/, 'command').replace(/^ctrl$/, 'control');
    if (mac) return signs[full] ?? key.toUpperCase();
    return full === 'control' ? 'Ctrl' : key;
  });
  return keys.join(mac ? '' : '+');
}
