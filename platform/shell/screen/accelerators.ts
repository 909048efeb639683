import type { MenuRole, Platform } from '#platform/shell';
import type { Accelerator, DrawnMenuItem } from '#platform/shell/wire';

/** Editing commands, whose usual keys every page handles by itself. */
const editing: readonly (MenuRole | undefined)[] = ['undo', 'redo', 'cut', 'copy', 'paste', 'delete', 'select-all'];

/** Key names in accelerators that differ from those of the web. */
const keyNames: Record<string, string> = {
  down: 'arrowdown',
  esc: 'escape',
  left: 'arrowleft',
  plus: '+',
  return: 'enter',
  right: 'arrowright',
  space: ' ',
  up: 'arrowup',
};

/** Returns the keys that choose a menu's entries without opening it. */
export function acceleratorsOf(items: readonly DrawnMenuItem[], platform: Platform): Accelerator[] {
  return items.flatMap((item) => {
    if (item.enabled === false || item.visible === false) return [];
    const own =
      item.accelerator && !editing.includes(item.role) ? [parse(item.accelerator, platform, item.choice)] : [];
    return [...own, ...acceleratorsOf(item.submenu ?? [], platform)];
  });
}

function parse(text: string, platform: Platform, choice: number): Accelerator {
  const parts = text.toLowerCase().split('+');
  const key = parts.pop() ?? '';
  const either = parts.some((part) => part === 'commandorcontrol' || part === 'cmdorctrl');
  const has = (...names: string[]) => parts.some((part) => names.includes(part));
  return {
    choice,
    key: keyNames[key] ?? key,
    alt: has('alt', 'option'),
    control: has('control', 'ctrl') || (either && platform !== 'darwin'),
    meta: has('command', 'cmd', 'meta', 'super') || (either && platform === 'darwin'),
    shift: has('shift'),
  };
}
