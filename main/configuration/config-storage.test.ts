/*
 * Checks which cloud entry is chosen for a stored model: the active one must match the model's
 * region, the first one is simply the head of the list. The list is either downloaded or built in
 * for the environment, and unusable downloads must fall back to the built-in one. Further tests
 * cover the settings file, the download address and the update event.
 */
import { beforeEach, expect, test, vi } from 'vitest';
import { Environment } from '#common';
import { installShell } from '#platform/shell';
import { createTestShell } from '#platform/shell/browser';
import { configStorage } from './config-storage.ts';
import { BUILT_IN_CONFIGS } from './environments.ts';
import { setDeploymentSettings } from './settings.ts';

beforeEach(() => {
  installShell(createTestShell());
  // The stage tries to set its own region as well, so that a test can show that this has no
  // effect.
  setDeploymentSettings({
    clientConfigHosts: { qa: 'https://config.qa.example/' },
    stages: { ohdev: { API_URL: 'https://api.dev.example', REGION: 'elsewhere' } },
  });
});

/**
 * Builds a usable download with one entry for each region; without arguments its list is empty.
 */
const downloaded = (...regions: string[]) => ({
  config: regions.map((REGION) => ({ REGION, STAGE: 'new', OIDC_URL: 'https://a', API_URL: 'https://b' })),
});

// Each row gives a model and the stages expected for the active and the first entry. A downloaded
// list replaces the built-in one even if it lacks the model's region, so there "new" is first and
// nothing is active. The environment "toString" is a name that every plain object inherits, so a
// careless lookup would find a function instead of nothing.
test.each([
  ['a fresh install has a first entry and no active one', {}, undefined, 'ohdev'],
  ['the region selects one of the built-in entries', { region: 'eu-central-1' }, 'frdev', 'ohdev'],
  ['an environment has its own entries', { environment: 'qa', region: 'eu-central-1' }, 'frqa', 'ohqa'],
  [
    'a region that production lacks has no active entry',
    { environment: 'prod', region: 'eu-central-1' },
    undefined,
    'orprod',
  ],
  [
    'a downloaded list replaces the built-in one',
    { region: 'us-east-2', tessaroConfigs: downloaded('us-west-2') },
    undefined,
    'new',
  ],
  ['an empty downloaded list is ignored', { region: 'us-east-2', tessaroConfigs: downloaded() }, 'ohdev', 'ohdev'],
  [
    'a list with only an empty entry is ignored',
    { region: 'us-east-2', tessaroConfigs: { config: [null] } },
    'ohdev',
    'ohdev',
  ],
  ['an HTML page is ignored', { region: 'us-east-2', tessaroConfigs: '<html>' }, 'ohdev', 'ohdev'],
  [
    'an entry without the address of its cloud is ignored',
    { region: 'r', tessaroConfigs: { config: [null, { REGION: 'r', STAGE: 'half' }, ...downloaded('r').config] } },
    'new',
    'new',
  ],
  [
    'a list downloaded from an earlier address is ignored',
    { region: 'us-east-2', tessaroConfigs: downloaded('us-east-2'), tessaroConfigsUrl: 'http://localhost:4000/' },
    'ohdev',
    'ohdev',
  ],
  ['an unknown environment has no entries', { environment: 'toString', region: 'us-east-2' }, undefined, undefined],
])('%s', (_, model, active, first) => {
  configStorage.setModel(model);
  expect(configStorage.getActiveConfig()?.STAGE).toBe(active);
  expect(configStorage.getFirstConfig()?.STAGE).toBe(first);
});

test('entries combine fixed values with the settings file, which can’t change the region', () => {
  // The settings are set after the import of the built-in entries, so their values must be
  // combined when an entry is read, not when the module loads.
  expect(BUILT_IN_CONFIGS[Environment.DEV].config[0]).toMatchObject({
    NAME: 'tessaro',
    REGION: 'us-east-2',
    API_URL: 'https://api.dev.example',
    REDIRECT_URI: 'vad.oririrazerezi.tessaro://token',
  });
});

test('the address of the client configuration follows the environment', () => {
  expect(configStorage.getTessaroConfigUrl()).toBeUndefined();
  configStorage.setModel({ environment: 'qa' });
  // Only qa has a host in the settings. Its trailing slash isn't doubled when the path is added.
  expect(configStorage.getTessaroConfigUrl()).toBe('https://config.qa.example/tessaro/config.json');
});

test('listeners are notified of an update, but not of a replacement', () => {
  const told = vi.fn();
  configStorage.on('update', told);
  configStorage.updateModel({ region: 'us-east-2' });
  configStorage.setModel({});
  configStorage.off('update', told);
  configStorage.updateModel({});
  // Only the first update counts: the replacement is silent, and the last update comes after the
  // listener was removed.
  expect(told).toHaveBeenCalledTimes(1);
});
