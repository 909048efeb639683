/*
 * Tests how the hub normalizes locale tags, validates plugin metadata, combines saved widget types
 * with the built-in ones, and resolves their URLs. The tests of merging and restoring share one
 * built-in list, so they rely on it staying unchanged.
 */
import { expect, test } from 'vitest';
import {
  mergeSavedCatalog,
  normalizeLocaleTag,
  reconcileWidgetStoreSnapshot,
  resolveCatalogUrls,
  validatePluginMetadata,
} from '#hub';
import { widgetType } from '../stores/widget-types.fixture.ts';

// Besides case and separators, outdated or informal codes are replaced, such as `in` by `id` and
// `uk` by `GB`. Blank and missing tags both give an empty text.
test.each([
  ['en_uk', 'en-GB'],
  ['no-NO', 'nb-NO'],
  ['zh_hant_tw', 'zh-Hant-TW'],
  [' EN-us ', 'en-US'],
  ['in', 'id'],
  ['es-419', 'es-419'],
  [' ', ''],
  [undefined, ''],
])('the locale tag "%s" is normalized to "%s"', (tag, expected) => expect(normalizeLocaleTag(tag)).toBe(expected));

test.each([
  ['presenter', true],
  ['quilvane.window', true],
  ['synced-store:revealer-sync', true],
  ['synced-store:widget-settings:dice', false],
  ['a plugin', false],
])('the plugin id "%s" is valid: %s', (id, valid) => {
  // Name and version are valid in every row, so only the id decides the result.
  expect(validatePluginMetadata({ id, name: 'A', version: '1.0.0-beta.1+7' }).valid).toBe(valid);
});

test('the validation of a plugin reports all errors at once', () => {
  expect(validatePluginMetadata({ id: 'a b', name: '', version: '1.0' }).errors).toEqual([
    'Plugin ID must follow format: vendor.plugin-name',
    'Plugin name is required',
    'Plugin version must be valid semver (e.g., 1.0.0)',
  ]);
});

const builtIn = [widgetType('a'), widgetType('b'), widgetType('c')];

test('a saved catalog changes order, names and positions of widget types, but not their pages or capabilities', () => {
  // The second `a` and the null are skipped. `b` loses its entry, capabilities and `alwaysOnTop`
  // because those are identity fields.
  const saved = [
    widgetType('b', {
      name: 'B',
      entry: 'evil.html',
      capabilities: ['all'],
      alwaysOnTop: true,
      position: { x: 1, y: 1 },
    }),
    widgetType('a', { name: 'first' }),
    widgetType('a', { name: 'second' }),
    null,
    widgetType('z'),
  ];
  // `z` isn't built in, so it stays as a hidden, disabled entry. `c` wasn't saved and comes last.
  expect(mergeSavedCatalog(builtIn, saved)).toEqual([
    widgetType('b', { name: 'B', position: { x: 1, y: 1 } }),
    widgetType('a', { name: 'first' }),
    widgetType('z', { canAddMoreOfType: false, disabled: true, group: 'hidden' }),
    widgetType('c'),
  ]);
  expect(mergeSavedCatalog(builtIn, [])).toEqual(builtIn);
});

test('restoring customizations restores sizes, but no names or widget instances', () => {
  const widgets = [{ ...widgetType('a'), instanceId: 'a-1' }];
  // The size is a customization field and the name is not, so only the size may come back.
  const saved = { types: [widgetType('a', { name: 'changed', size: { width: 1, height: 1 } })], widgets };
  const current = { types: builtIn, widgets: [] };
  expect(reconcileWidgetStoreSnapshot(saved, current, 'customization')).toEqual({
    types: [widgetType('a', { size: { width: 1, height: 1 } }), widgetType('b'), widgetType('c')],
    widgets: [],
  });
  expect(reconcileWidgetStoreSnapshot(saved, current, 'full').widgets).toEqual(widgets);
});

// The base gets a final slash and the entry loses its leading one. Otherwise `pages` would drop
// out of the result. The icon has a scheme already and stays as it is.
test('relative URLs in the widget catalog are appended to the base URL', () => {
  const [dice] = resolveCatalogUrls(
    [widgetType('dice', { entry: '/widgets/dice/index.html?a=1', icon: 'data:image/svg+xml,x' })],
    'file:///suite/pages',
  );
  expect([dice?.entry, dice?.icon]).toEqual([
    'file:///suite/pages/widgets/dice/index.html?a=1',
    'data:image/svg+xml,x',
  ]);
});
