import type { FileSystem } from '../api/file-system.ts';
import type { ConversionProgress, ConvertMultimedia } from './conversions.ts';
import { load, loaded } from './element.ts';
import { decodeWaveform } from './waveform.ts';

export type MediaHooks = ReturnType<typeof mediaHooks>;

/** The engine's access to sounds and videos. `files` is the engine's file system. */
export function mediaHooks(files: FileSystem) {
  return {
    /** Whether media elements can seek faster to an approximate position. */
    SupportsFastSeek: (): boolean => 'fastSeek' in HTMLMediaElement.prototype,

    /** Creates an element outside the page that begins to load a file. The caller must release it. */
    MakeMediaElement<Type extends 'audio' | 'video'>(type: Type, path: string): HTMLElementTagNameMap[Type] {
      const soundType = soundsLikeVideo.test(path) ? 'audio/mp4' : 'audio/mp3';
      return load(type, files.open(path, type === 'video' ? 'video/mp4' : soundType));
    },

    /** Resolves with the same elements when the duration of each is known. Rejects if one can't be read. */
    async MakeMetadataPromise<Element extends HTMLMediaElement>(elements: readonly Element[]) {
      await Promise.all(elements.map((element) => loaded(element, HTMLMediaElement.HAVE_METADATA)));
      return elements;
    },

    /** Reports whether an element can be played from its current position. */
    WaitForMediaReady(element: HTMLMediaElement, callback: (isReady: boolean) => void): void {
      loaded(element, HTMLMediaElement.HAVE_CURRENT_DATA).then(
        () => callback(true),
        () => callback(false),
      );
    },

    /** Converts a file from one path to another, and reports whether that succeeded. */
    ConvertMultimediaFile(
      convert: ConvertMultimedia,
      input: string,
      output: string,
      args: readonly string[],
      completion: (isDone: boolean) => void,
      progressHandler: (progress: ConversionProgress) => void,
    ): void {
      convert(input, output, args, progressHandler).then(
        () => completion(true),
        () => completion(false),
      );
    },

    /** Passes one value for each thousand samples, the mean of all channels. Undefined if the file can't be decoded. */
    DecodeAudioWaveform(bytes: Uint8Array, callback: (waveform: readonly number[] | undefined) => void): void {
      decodeWaveform(bytes).then(callback);
    },
  };
}

const soundsLikeVideo = /\.(mp4|m4a|m4p|m4b|m4r|m4v)$/i;
