import {
  ADTS,
  BufferSource,
  BufferTarget,
  Conversion,
  FLAC,
  Input,
  MATROSKA,
  MP3,
  MP4,
  MPEG_TS,
  Mp4OutputFormat,
  OGG,
  Output,
  type OutputFormat,
  QTFF,
  WAVE,
  WavOutputFormat,
  WEBM,
  WebMOutputFormat,
} from 'mediabunny';
import type { Job } from './arguments.ts';

/** All formats except playlists, which would load whatever address a file names. */
const inputFormats = [MP4, QTFF, WEBM, MATROSKA, MPEG_TS, MP3, WAVE, OGG, ADTS, FLAC];

/** The first bytes of an older video format (MPEG program streams) that this core can't read. */
const programStream = [0, 0, 1, 0xba];

const outputFormats: Readonly<Record<string, () => OutputFormat>> = {
  mp4: () => new Mp4OutputFormat({ fastStart: 'in-memory' }),
  m4a: () => new Mp4OutputFormat({ fastStart: 'in-memory' }),
  webm: () => new WebMOutputFormat(),
  wav: () => new WavOutputFormat(),
};

/**
 * Converts a file with the browser's own codecs. Tracks that the output can contain as they are get copied. Rejects if
 * a track can't be converted, rather than leave it out.
 */
export async function convert(
  bytes: Uint8Array<ArrayBuffer>,
  { output: path, hasVideo, hasAudio }: Job,
  progress: (share: number) => void,
): Promise<Uint8Array<ArrayBuffer>> {
  // Without this check it would be taken for a sound, and become a few seconds of clicks.
  if (programStream.every((byte, at) => bytes[at] === byte)) throw new Error('Invalid data found in the input');
  const format = outputFormats[path.split('.').at(-1)!.toLowerCase()]?.();
  if (!format) throw new Error(`Unable to choose an output format for '${path}'`);
  const input = new Input({ source: new BufferSource(bytes), formats: inputFormats });
  try {
    const tracks = [
      hasVideo ? await input.getPrimaryVideoTrack() : null,
      hasAudio ? await input.getPrimaryAudioTrack() : null,
    ];
    for (const track of tracks) {
      if (track && !(await track.canDecode())) throw new Error(`Decoder not found for ${track.type}`);
    }
    const target = new BufferTarget();
    const conversion = await Conversion.init({
      input,
      output: new Output({ format, target }),
      tracks: 'primary',
      video: { discard: !hasVideo },
      audio: { discard: !hasAudio },
      showWarnings: false,
    });
    const lost = conversion.discardedTracks.find(({ reason }) => reason !== 'discarded_by_user');
    if (lost) throw new Error(`The ${lost.track.type} can't be converted: ${lost.reason}`);
    if (!conversion.isValid) throw new Error('The output would be empty');
    conversion.onProgress = progress;
    await conversion.execute();
    return new Uint8Array(target.buffer!);
  } finally {
    input.dispose();
  }
}
