/*
 * Checks that each widget folder agrees with the manifest that the suite has for it. A widget is
 * matched by its bundle name, must be in the catalog, and its `widget.json` is then compared field
 * by field.
 */
import { existsSync, readdirSync, readFileSync } from 'node:fs';
import { join } from 'node:path';
import { expect, test } from 'vitest';
import * as common from '#common';

/**
 * A folder counts as a widget if it has an `index.html`.
 */
const widgets = readdirSync(import.meta.dirname).filter((name) =>
  existsSync(join(import.meta.dirname, name, 'index.html')),
);
const manifests = Object.values(common).filter(
  (exported): exported is common.BuiltInWidgetManifest => typeof exported === 'object' && 'provenance' in exported,
);

test.each(widgets)("the suite's manifest of the widget in the folder %s matches the widget's own file", (folder) => {
  const known = manifests.find(({ provenance }) => provenance.bundle === folder)!;
  expect(known, 'Describe it in common/widget-manifests.ts').toBeDefined();
  const catalog = common.BUILT_IN_WIDGET_TYPES.map(({ type }) => type);
  expect(catalog, 'Add it to BUILT_IN_WIDGET_TYPES').toContain(known.type);

  const file = JSON.parse(readFileSync(join(import.meta.dirname, folder, 'public/widget.json'), 'utf8'));
  // Takes out the fields that are named differently, nested elsewhere or not compared. The rest
  // must be equal, so a field added on one side only fails the test.
  const { manifestVersion, displayName, description, platforms, vendor = [], ...entry } = file;
  const { name, provenance, ...knownEntry } = known;
  expect(entry).toEqual(knownEntry);
  expect(displayName).toBe(name);
  expect(vendor).toEqual(provenance.vendor);
});
