import type { Change, RecordingRecord, SpokenPiece } from '../../records/index.ts';

/** A recorded voice. The duration is in seconds. */
export interface SpokenFile {
  readonly bytes: Uint8Array<ArrayBuffer>;
  readonly duration: number;
}

export const voiceType = 'audio/webm';

/**
 * Joins the pieces that a browser has recorded into one file. Simply concatenated they would play, but without seeking
 * or a known duration. Returns undefined if they have no sound.
 */
export async function joinPieces(pieces: readonly Uint8Array<ArrayBuffer>[]): Promise<SpokenFile | undefined> {
  // This library is larger than the rest of the recorder, so it is loaded only when there is something to save.
  const {
    ALL_FORMATS,
    BlobSource,
    BufferTarget,
    EncodedAudioPacketSource,
    EncodedPacketSink,
    Input,
    Output,
    WebMOutputFormat,
  } = await import('mediabunny');
  const input = new Input({ source: new BlobSource(new Blob([...pieces])), formats: ALL_FORMATS });
  const track = await input.getPrimaryAudioTrack().catch(() => null);
  const decoderConfig = await track?.getDecoderConfig();
  if (!track?.codec || !decoderConfig) return undefined;
  const target = new BufferTarget();
  const output = new Output({ format: new WebMOutputFormat(), target });
  const source = new EncodedAudioPacketSource(track.codec);
  output.addAudioTrack(source);
  await output.start();
  let duration = 0;
  try {
    for await (const packet of new EncodedPacketSink(track).packets()) {
      await source.add(packet, { decoderConfig });
      duration = packet.timestamp + packet.duration;
    }
  } catch (error) {
    // If the page was killed, the last piece is incomplete.
    console.warn('The end of a voice can’t be read:', error);
  }
  await output.finalize();
  return target.buffer && duration > 0 ? { bytes: new Uint8Array(target.buffer), duration } : undefined;
}

/** Groups the pieces of unfinished sounds by the key that each sound will have. */
export function spokenPieces({ speech = {} }: Pick<RecordingRecord, 'speech'>): Map<string, [string, SpokenPiece][]> {
  const sounds = new Map<string, [string, SpokenPiece][]>();
  for (const entry of Object.entries(speech).sort(([one], [other]) => (one < other ? -1 : 1))) {
    const { sound } = entry[1];
    sounds.set(sound, [...(sounds.get(sound) ?? []), entry]);
  }
  return sounds;
}

export function removePieces(id: string, keys: Iterable<string>): Change[] {
  return Array.from(keys, (key) => ({ type: 'entry', id, field: 'speech', key }));
}
