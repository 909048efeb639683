import { expect, test } from 'vitest';
import { type BuiltInWidgetManifest, coinCounter, dice, revealer, spotlight } from '#common';
import coinCounterFile from './coin-counter/public/widget.json';
import diceFile from './dice/public/widget.json';
import revealerFile from './revealer/public/widget.json';
import spotlightFile from './spotlight/public/widget.json';

const manifests: readonly [known: BuiltInWidgetManifest, file: Record<string, unknown>][] = [
  [coinCounter, coinCounterFile],
  [dice, diceFile],
  [revealer, revealerFile],
  [spotlight, spotlightFile],
];

test.each(manifests)('the file in a widget says what the suite knows of $name', (known, file) => {
  const { manifestVersion, displayName, description, platforms, vendor = [], ...entry } = file;
  const { name, provenance, ...knownEntry } = known;
  expect(entry).toEqual(knownEntry);
  expect(displayName).toBe(name);
  expect(vendor).toEqual(provenance.vendor);
});
