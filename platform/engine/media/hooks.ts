import type { FileSystem } from '../door/file-system.ts';
import type { ConversionProgress, ConvertMultimedia } from './conversions.ts';
import { load, loaded } from './element.ts';
import { decodeWaveform } from './waveform.ts';

export type MediaHooks = ReturnType<typeof mediaHooks>;

/** What the engine asks the page about sounds and films. `files` are those of the engine. */
export function mediaHooks(files: FileSystem) {
  return {
    /** Whether media elements get to a place nearby faster than to the exact one. */
    SupportsFastSeek: (): boolean => 'fastSeek' in HTMLMediaElement.prototype,

    /** An element on no page that begins to load a file. Whoever has it releases it. */
    MakeMediaElement<Type extends 'audio' | 'video'>(type: Type, path: string): HTMLElementTagNameMap[Type] {
      const soundType = soundsLikeVideo.test(path) ? 'audio/mp4' : 'audio/mp3';
      return load(type, files.open(path, type === 'video' ? 'video/mp4' : soundType));
    },

    /** Resolves with the same elements once each knows how long it is. Rejects when one can't be read. */
    async MakeMetadataPromise<Element extends HTMLMediaElement>(elements: readonly Element[]) {
      await Promise.all(elements.map((element) => loaded(element, HTMLMediaElement.HAVE_METADATA)));
      return elements;
    },

    /** Tells whether an element can be played from where it is. */
    WaitForMediaReady(element: HTMLMediaElement, callback: (isReady: boolean) => void): void {
      loaded(element, HTMLMediaElement.HAVE_CURRENT_DATA).then(
        () => callback(true),
        () => callback(false),
      );
    },

    /** Converts a file from one path to another. Tells whether it is there. */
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

    /** One value for each thousand samples: the mean over all channels. Nothing for what can't be decoded. */
    DecodeAudioWaveform(bytes: Uint8Array, callback: (waveform: readonly number[] | undefined) => void): void {
      decodeWaveform(bytes).then(callback);
    },
  };
}

const soundsLikeVideo = /\.(mp4|m4a|m4p|m4b|m4r|m4v)$/i;
