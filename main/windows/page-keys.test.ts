import { expect, test, vi } from 'vitest';
import { installShell, type KeyInput, type View } from '#platform/shell';
import { createTestShell } from '#platform/shell/browser';
import { remapArrowKeyNavigation } from './page-keys.ts';

test.each([
  ['en-US', 'ArrowUp', true],
  ['en-US', 'ArrowDown', false],
  ['en-US', 'ArrowLeft', true],
  ['en-US', 'ArrowRight', false],
  ['ar', 'ArrowUp', true],
  ['ar', 'ArrowLeft', false],
  ['ar', 'ArrowRight', true],
  ['ar-EG', 'ArrowLeft', true],
])('in %s %s becomes a Tab, with Shift: %s', (language, key, shift) => {
  installShell(createTestShell({ languages: [language] }));
  const injectTab = vi.fn();
  const page = { injectTab } as unknown as View;
  remapArrowKeyNavigation({ type: 'keyDown', key } as KeyInput, page);
  remapArrowKeyNavigation({ type: 'keyUp', key } as KeyInput, page);
  remapArrowKeyNavigation({ type: 'keyDown', key: 'a' } as KeyInput, page);
  expect(injectTab.mock.calls).toEqual([[{ type: 'keyDown', shift }], [{ type: 'keyUp', shift }]]);
});
