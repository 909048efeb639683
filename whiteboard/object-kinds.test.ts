// @vitest-environment jsdom
import { expect, test, vi } from 'vitest';
import type { ObjectRecord } from '#platform/engine';
import { recordChecks } from '../platform/engine/records/kinds.ts';
import { addEquations } from './equations/index.ts';
import { addMedia } from './media/index.ts';
import { addObjects } from './objects/index.ts';
import { addText } from './text/index.ts';
import { WhiteboardSDK } from './whiteboard-sdk.ts';

test('the whiteboard draws every kind of object that a board can have', async () => {
  document.body.innerHTML = '<canvas id="canvas"></canvas>';
  // Every request fails at once, so the setup and all the registrations below have to succeed
  // without a network.
  vi.stubGlobal('fetch', () => Promise.reject(new Error('There is no network')));
  const sdk = new WhiteboardSDK();
  await sdk.initialize({ whiteboardCanvasId: 'canvas' });
  // Has to follow `initialize`: `addObjects` throws while the facade has no engine instance.
  for (const add of [addText, addObjects, addMedia, addEquations]) add(sdk);
  // Only objects have a transform. A group draws nothing itself.
  const kinds = Object.entries(recordChecks).flatMap(([kind, checks]) => ('transform' in checks ? kind : []));
  // A record with nothing but its `kind` is enough for this lookup.
  const invisible = kinds.filter((kind) => !sdk.internal.wasmInstance!.kinds.of({ kind } as ObjectRecord));
  // Fails in both directions: an unregistered kind adds its name to the list, and registering
  // `group` would empty it.
  expect(invisible, 'Register a `Kind` for each, for example in `objectKinds`').toEqual(['group']);
  sdk.destroy();
});
