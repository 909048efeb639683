import { beforeEach, expect, test } from 'vitest';
import { IpcChannel } from '#bridge';
import { FeatureFlag } from '#common';
import { installShell, type KeyInput, shell } from '#platform/shell';
import { type BrowserShell, createTestShell } from '#platform/shell/browser';
import { settingsStore } from '../storage/index.ts';
import { FeatureFlagManager } from './feature-flag-manager.ts';

let desktop: BrowserShell;
beforeEach(() => {
  desktop = createTestShell();
  installShell(desktop);
});

function open(): { manager: FeatureFlagManager; changes: [string, boolean][] } {
  const manager = new FeatureFlagManager();
  const changes: [string, boolean][] = [];
  manager.on('feature-flag-changed', (...change) => changes.push(change));
  return { manager, changes };
}

/** Opens a page that reports that it listens for flags. */
async function announcePage(): Promise<void> {
  const rights = { kind: 'menu', origins: ['https://pages.example'] };
  const { page } = shell().windows.create({ page: { rights } });
  await page.load('https://pages.example/');
  desktop.simulate.page(page).send(IpcChannel.FEATURE_FLAG_INTERFACE_READY);
}

test('flags are stored and sent to a page that asks, including unknown ones', async () => {
  settingsStore.set('featureFlags', { APP_STORES: true, LATER: false, broken: 'x' });
  const { manager, changes } = open();
  expect([manager.isEnabled(FeatureFlag.APP_STORES), changes]).toEqual([true, []]);
  await announcePage();
  expect(changes).toEqual([
    ['APP_STORES', true],
    ['LATER', false],
  ]);
  manager.resetFlags();
  expect(changes.slice(2)).toEqual([
    ['APP_STORES', false],
    ['LATER', false],
  ]);
  expect(settingsStore.get('featureFlags')).toEqual({ APP_STORES: false, LATER: false });
});

test('Alt, Shift and a digit change flags in a build for testers', () => {
  const { manager, changes } = open();
  const press = (code: string, change: Partial<KeyInput> = {}) =>
    manager.toggleDebugFeatureFlag({ type: 'keyDown', code, alt: true, shift: true, ...change } as KeyInput);
  press('Digit1', { type: 'keyUp' });
  press('Digit1', { shift: false });
  press('Digit2');
  expect(changes).toEqual([]);
  press('Digit1');
  press('Digit1');
  press('Digit1');
  press('Digit0');
  expect(changes.map(([, enabled]) => enabled)).toEqual([true, false, true, false]);
});
