/** Recordings of what happens on a slide. Pages that don't need them don't load this module. */
import { recordingDomains } from '#platform/engine/recording';
import type { WhiteboardSDK } from '../whiteboard-sdk.ts';

/** Adds recordings to an initialized facade. A project that is already open doesn't get them. */
export function addRecording(sdk: WhiteboardSDK): void {
  const engine = sdk.internal.wasmInstance;
  if (!engine) throw new Error('Cannot add recordings before loading SDK. Call initialize() first');
  engine.addDomains(recordingDomains);
}
