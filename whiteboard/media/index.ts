/** Sounds and videos on boards. Pages that don't need them don't load this module. */
import { Howl } from 'howler';
import type { Conversion } from '#platform/engine';
import { mediaSupport } from '#platform/engine/media';
import type { WhiteboardSDK } from '../whiteboard-sdk.ts';
import { MultimediaConverter } from './multimedia-converter.ts';

export interface MediaOptions {
  /** Told which files are being converted before they can be put on the board. */
  onConversionsChange?: (conversions: readonly Conversion[]) => void;
  /** Told the name of each imported video whose sound can't be played here. */
  onMutedVideo?: (name: string) => void;
}

/** Adds sounds and videos to an initialized facade. A project that is already open doesn't get them. */
export function addMedia(
  sdk: WhiteboardSDK,
  { onConversionsChange, onMutedVideo = () => {} }: MediaOptions = {},
): void {
  const engine = sdk.internal.wasmInstance;
  if (!engine) throw new Error('Cannot add sounds and films before loading SDK. Call initialize() first');
  const { kinds, domains, importer, conversions } = mediaSupport(engine, onMutedVideo);
  const converter = new MultimediaConverter(engine.FS);
  sdk.multimediaConverter = converter;
  engine.registerHowl(Howl);
  engine.setMultimediaConverterCallback((...args) => converter.convert(...args));
  engine.kinds.register(...kinds);
  engine.addDomains(domains);
  engine.importers.register(importer);
  conversions.onChange = onConversionsChange;
}
