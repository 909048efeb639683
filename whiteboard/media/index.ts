/** Sounds and films on boards: a page whose boards have none doesn't load it. */
import { Howl } from 'howler';
import { mediaSupport } from '#platform/engine/media';
import type { WhiteboardSDK } from '../whiteboard-sdk.ts';

/** Lets the boards of an initialized facade have sounds and films. A project that is open already goes on without. */
export function addMedia(sdk: WhiteboardSDK): void {
  const engine = sdk.internal.wasmInstance;
  if (!engine) throw new Error('Cannot add sounds and films before loading SDK. Call initialize() first');
  const { kinds, domains } = mediaSupport(engine);
  engine.registerHowl(Howl);
  engine.kinds.register(...kinds);
  engine.addDomains(domains);
}
