import type { DeclaredKey, KeyInput, View } from '#platform/shell';

const keys: readonly DeclaredKey[] = [
  { key: 'F12' },
  { key: 'i', modifiers: { control: true, shift: true } },
  { key: 'i', modifiers: { meta: true, shift: true } },
  { key: 'i', modifiers: { control: true, alt: true } },
  { key: 'i', modifiers: { meta: true, alt: true } },
];

/** Opens a page's developer tools with the usual keys. */
export function followDevToolsKeys(view: View): void {
  view.declareKeys(keys);
  view.on('key', (input) => {
    const shortcut = shortcutOf(input);
    if (!shortcut || input.type !== 'keyDown') return;
    console.log(`[DevToolsManager] DevTools shortcut detected: ${shortcut}`);
    view.openDevTools();
  });
}

function shortcutOf({ key, control, meta, shift, alt }: KeyInput): string | undefined {
  if (key === 'F12') return 'F12';
  if (key.toLowerCase() !== 'i' || !(control || meta)) return undefined;
  if (shift) return 'Cmd/Ctrl + Shift + I';
  return alt ? 'Cmd/Ctrl + Alt + I' : undefined;
}
