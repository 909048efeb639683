/*
 * Converts a media file by copying it from the engine's files into a transcoder, running it there
 * and copying the result back. convert borrows the transcoder from the provider and merges the
 * progress of a possible download and of the transcoding into one object, which the caller's
 * handler can mark as cancelled.
 */
import type { ConversionProgress, FileSystem } from '#platform/engine';
import type { Transcoder } from '#platform/transcoder';
import { FFmpegProvider } from './ffmpeg-provider.ts';

/** The share of a conversion's progress that stands for the download of the core, if there is one. */
const downloadShare = 0.1;

/** Converts media files of the engine, from one path to another. */
export class MultimediaConverter {
  readonly FS: FileSystem;
  readonly ffmpegProvider: FFmpegProvider;

  constructor(files: FileSystem, provider = new FFmpegProvider()) {
    this.FS = files;
    this.ffmpegProvider = provider;
  }

  /** Resolves once the output exists. The progress handler may cancel the conversion. */
  async convert(
    input: string,
    output: string,
    args: readonly string[],
    progressHandler: (progress: ConversionProgress) => void,
  ): Promise<void> {
    const conversion: ConversionProgress = { progress: 0, isCancelled: false, anyDownload: false };
    const report = (progress: number) => {
      conversion.progress = progress;
      progressHandler(conversion);
    };
    await this.ffmpegProvider.provideFFmpeg(
      (download) => {
        conversion.anyDownload = true;
        report(download.progress * downloadShare);
        if (conversion.isCancelled) download.cancel();
      },
      async (ffmpeg) => {
        const listener = ({ progress }: { progress: number }) => {
          // With a download, transcoding fills the remaining 0.9: at half, 0.1 + 0.5 * 0.9 = 0.55.
          // A pooled transcoder needs none, so half is 0.5.
          report(conversion.anyDownload ? downloadShare + progress * (1 - downloadShare) : progress);
          if (conversion.isCancelled) ffmpeg.terminate();
        };
        ffmpeg.on('progress', listener);
        await this.internalConvert(ffmpeg, input, output, args);
        // The transcoder goes back to the pool, where a leftover listener would report to this
        // finished conversion. After an error it isn't reused, so the listener can stay.
        ffmpeg.off('progress', listener);
      },
    );
  }

  async internalConvert(ffmpeg: Transcoder, input: string, output: string, args: readonly string[]): Promise<void> {
    const inputName = `/${input.split('/').at(-1)}`;
    const outputName = `/${output.split('/').at(-1)}`;
    await ffmpeg.writeFile(inputName, this.FS.readFile(input));
    const result = await ffmpeg.exec(['-i', inputName, ...args, outputName]);
    // exec resolves even with a failing result, so this throw is what keeps the transcoder out of
    // the pool.
    if (result !== 0) throw new Error(`Transcoding failed, result: ${result}`);
    this.FS.writeFile(output, await ffmpeg.readFile(outputName));
    await ffmpeg.deleteFile(outputName);
    await ffmpeg.deleteFile(inputName);
  }
}
