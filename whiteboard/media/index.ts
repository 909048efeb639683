/** Sounds and films on boards: a page whose boards have none doesn't load it. */
import { Howl } from 'howler';
import type { Conversion } from '#platform/engine';
import { mediaSupport } from '#platform/engine/media';
import type { WhiteboardSDK } from '../whiteboard-sdk.ts';
import { MultimediaConverter } from './multimedia-converter.ts';

export interface MediaOptions {
  /** Told of the files that must be converted before they can come on the board. */
  onConversionsChange?: (conversions: readonly Conversion[]) => void;
}

/** Lets the boards of an initialized facade have sounds and films. A project that is open already goes on without. */
export function addMedia(sdk: WhiteboardSDK, { onConversionsChange }: MediaOptions = {}): void {
  const engine = sdk.internal.wasmInstance;
  if (!engine) throw new Error('Cannot add sounds and films before loading SDK. Call initialize() first');
  const { kinds, domains, importer, conversions } = mediaSupport(engine);
  const converter = new MultimediaConverter(engine.FS);
  sdk.multimediaConverter = converter;
  engine.registerHowl(Howl);
  engine.setMultimediaConverterCallback((...args) => converter.convert(...args));
  engine.kinds.register(...kinds);
  engine.addDomains(domains);
  engine.importers.register(importer);
  conversions.onChange = onConversionsChange;
}
