import { expect, test } from 'vitest';
import { acceleratorText, menuEntries } from './menu-entries.ts';

test.each([
  ['CommandOrControl+Shift+I', 'win32', 'Ctrl+Shift+I'],
  ['CommandOrControl+Shift+I', 'darwin', '⌘⇧I'],
  ['Alt+Command+I', 'darwin', '⌥⌘I'],
  ['CommandOrControl+Plus', 'win32', 'Ctrl++'],
] as const)('%s on %s is shown as %s', (keys, platform, text) => expect(acceleratorText(keys, platform)).toBe(text));

test('hidden menu entries are left out, and a chosen entry returns its own number', () => {
  const chosen: number[] = [];
  const items = [
    { choice: 1, visible: false, label: 'hidden' },
    { choice: 2, label: 'Copy' },
  ];
  const entries = menuEntries(items, 'win32', (choice) => chosen.push(choice));
  entries[0]?.run?.();
  expect(entries.map(({ label }) => label)).toEqual(['Copy']);
  expect(chosen).toEqual([2]);
});
