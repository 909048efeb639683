/** Recordings of what happens on a slide: a page that makes and plays none doesn't load it. */
import { recordingDomains } from '#platform/engine/recording';
import type { WhiteboardSDK } from '../whiteboard-sdk.ts';

/** Lets the boards of an initialized facade have recordings. A project that is open already goes on without. */
export function addRecording(sdk: WhiteboardSDK): void {
  const engine = sdk.internal.wasmInstance;
  if (!engine) throw new Error('Cannot add recordings before loading SDK. Call initialize() first');
  engine.addDomains(recordingDomains);
}
