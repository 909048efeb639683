import type { Size } from '#common';
import type { FileSystem } from '../api/file-system.ts';
import { ImportError, type ImportedObject, type Importer, maxFileSize } from '../import/importer.ts';
import { ConversionCancelled, type Conversions } from './conversions.ts';
import { release } from './element.ts';
import type { MediaHooks } from './hooks.ts';
import { hasOnlyMutedSound } from './sound-formats.ts';

/** Size of a sound's card (slide units). */
const cardSize: Size = { width: 400, height: 80 };

/** A longer sound gets no waveform, because decoding it would need too much memory (seconds). */
const maxWaveformLength = 20 * 60;
const bars = 80;

/** The type of videos from cameras and television. */
const transportStream = 'video/mp2t';

/** What this browser can play of a file. */
interface Played {
  readonly duration: number;
  /** Undefined if the file has no picture. */
  readonly size: Size | undefined;
}

interface Converted {
  readonly playable: Uint8Array<ArrayBuffer>;
  readonly played: Played;
  /** Whether it is a video that has lost its sound. */
  readonly isMuted: boolean;
}

/**
 * Imports sounds and videos. Converts those that the browser can't play. `muted` is called with the name of each video
 * whose sound is lost here.
 */
export function mediaImporter(
  files: FileSystem,
  hooks: MediaHooks,
  conversions: Conversions,
  muted: (name: string) => void,
): Importer {
  /** Undefined if the file can't be played, or has no known duration and so no way to seek. */
  async function tryOut(type: string, bytes: Uint8Array): Promise<Played | undefined> {
    const path = `/trials/${crypto.randomUUID()}.mp4`;
    files.writeFile(path, bytes);
    const element = hooks.MakeMediaElement(type.startsWith('audio/') ? 'audio' : 'video', path);
    try {
      await hooks.MakeMetadataPromise([element]);
      const isReady = await new Promise<boolean>((resolve) => hooks.WaitForMediaReady(element, resolve));
      const { duration } = element;
      if (!isReady || !Number.isFinite(duration) || duration <= 0) return;
      const { videoWidth: width = 0, videoHeight: height = 0 } = element as Partial<HTMLVideoElement>;
      return { duration, size: width > 0 && height > 0 ? { width, height } : undefined };
    } catch {
      return undefined;
    } finally {
      release(element);
      files.unlink(path);
    }
  }

  /** Cameras and television have sounds that many browsers can't play. Such a video is converted without its sound. */
  async function convert(name: string, type: string, bytes: Uint8Array): Promise<Converted> {
    let sound: Converted | undefined;
    for (const args of type.startsWith('audio/') ? [['-vn']] : [[], ['-an']]) {
      const playable = await conversions.convert(name, bytes, args, 'mp4').catch((cause) => {
        throw new ImportError(cause instanceof ConversionCancelled ? 'cancelled' : 'unplayable', { cause });
      });
      const played = playable && (await tryOut(type, playable));
      if (!played) continue;
      const converted = { playable, played, isMuted: args.includes('-an') };
      if (played.size) return converted;
      sound ??= converted;
    }
    if (!sound) throw new ImportError('unplayable');
    return sound;
  }

  async function waveformOf(bytes: Uint8Array, { duration }: Played): Promise<readonly number[] | undefined> {
    if (duration > maxWaveformLength) return;
    const samples = await new Promise<readonly number[] | undefined>((resolve) =>
      hooks.DecodeAudioWaveform(bytes, resolve),
    );
    return samples && toBars(samples);
  }

  return {
    accepts: (type) => type.startsWith('audio/') || type.startsWith('video/'),

    async import({ name, type, bytes }, boardFiles, { isLooping }) {
      if (bytes.length > maxFileSize) throw new ImportError('tooLarge');
      let [playable, typeNow, nameNow] = [bytes, type, name];
      let played = await tryOut(type, bytes);
      let isMuted = Boolean(played?.size) && hasOnlyMutedSound(bytes, canPlay);
      // A video without a picture may be a sound, or have a video format that this browser doesn't support.
      if (!played || (type.startsWith('video/') && !played.size)) {
        typeNow = type.startsWith('audio/') ? 'audio/mp4' : 'video/mp4';
        nameNow = `${name.replace(/\.[^.]*$/, '')}.mp4`;
        ({ playable, isMuted, played } = await convert(name, typeNow, bytes));
      }
      const isFilm = played?.size !== undefined;
      // The converter leaves out pictures that it doesn't know.
      if (!played || (type === transportStream && !isFilm)) throw new ImportError('unplayable');
      if (!isFilm) typeNow = typeNow.replace('video/', 'audio/');
      const file = await boardFiles.add(playable, nameNow, typeNow);
      const waveform = isFilm ? undefined : await waveformOf(playable, played);
      const object: ImportedObject = {
        kind: isFilm ? 'film' : 'sound',
        file: file.id,
        ...(played.size ?? cardSize),
        ...(waveform && { waveform }),
        ...(isLooping && { isLooping }),
      };
      if (isMuted) muted(name);
      return { files: [file], objects: [object] };
    },
  };
}

function canPlay(type: string): boolean {
  return document.createElement('video').canPlayType(type) !== '';
}

/** Peak level of each part of a sound, relative to the loudest one. */
function toBars(samples: readonly number[]): number[] {
  const perBar = samples.length / bars;
  const peaks = Array.from({ length: bars }, (_, at) => {
    const part = samples.slice(Math.floor(at * perBar), Math.max(Math.floor((at + 1) * perBar), at * perBar + 1));
    return part.reduce((most, sample) => Math.max(most, Math.abs(sample)), 0);
  });
  const loudest = Math.max(...peaks, 0.01);
  return peaks.map((peak) => Math.round((100 * peak) / loudest) / 100);
}
