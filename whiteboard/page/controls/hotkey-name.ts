/** Hotkeys that differ on a Mac in more than the name of one key. */
const macHotkeys: Readonly<Record<string, string>> = {
  'Ctrl+Y': 'Command+Shift+Z',
  // Command+M minimizes the window.
  'Ctrl+M': 'Ctrl+M',
};

/** A hotkey as the teacher's keyboard names it. */
export function hotkeyName(hotkey: string, userAgent = navigator.userAgent): string {
  if (!userAgent.includes('Mac OS X')) return hotkey;
  return macHotkeys[hotkey] ?? hotkey.replace('Ctrl', 'Command');
}

/** The value of `aria-keyshortcuts` for a hotkey's name. */
export function ariaHotkey(name: string): string {
  return name.replace('Ctrl', 'Control').replace('Command', 'Meta').replace('Esc', 'Escape');
}
