import { expect, test } from 'vitest';
import { ariaHotkey, hotkeyName } from './hotkey-name.ts';

const mac = 'Mozilla/5.0 (Macintosh; Intel Mac OS X 10_15_7) AppleWebKit/537.36';
const windows = 'Mozilla/5.0 (Windows NT 10.0; Win64; x64) AppleWebKit/537.36';

test.each([
  ['Ctrl+Z', windows, 'Ctrl+Z', 'Control+Z'],
  ['Ctrl+Z', mac, 'Command+Z', 'Meta+Z'],
  ['Ctrl+Y', mac, 'Command+Shift+Z', 'Meta+Shift+Z'],
  ['Ctrl+M', mac, 'Ctrl+M', 'Control+M'],
  ['Esc', mac, 'Esc', 'Escape'],
  ['D', mac, 'D', 'D'],
])('%s in the browser %s is shown as %s, and as %s for screen readers', (hotkey, userAgent, name, aria) => {
  expect(hotkeyName(hotkey, userAgent)).toBe(name);
  expect(ariaHotkey(name)).toBe(aria);
});
