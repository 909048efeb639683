import { coreAddress, Transcoder } from '#platform/transcoder';

/** A running download of the core, shared by everybody who waits for it. */
export interface FFmpegDownloadProgress {
  /** From 0 to 1. It is estimated from the time, not from the bytes. */
  progress: number;
  isCancelled: boolean;
  cancel(): void;
}

export type DownloadObserver = (progress: FFmpegDownloadProgress) => void;

/** The download of the core was cancelled. */
export class FFmpegDownloadCancelledError extends Error {
  override readonly name = 'FFmpegDownloadCancelledError';

  constructor() {
    super('The download of the transcoder was cancelled');
  }
}

/** The downloaded core, in memory. */
interface FFmpegDownload {
  readonly coreBlobURL: string;
}

const releaseDelay = 60_000;
const tick = 400;
const share = 0.2;

/**
 * A pool of transcoders. The core is downloaded when the first one is needed. Transcoders are reused until one fails,
 * and all are freed a minute after the last use. The core is one script without coders of its own.
 */
export class FFmpegProvider {
  readonly resources = { coreURL: coreAddress };
  downloading: Promise<FFmpegDownload> | undefined;
  readonly downloadObservers = new Map<string, DownloadObserver>();
  downloadCache: FFmpegDownload | undefined;
  /** Loaded and idle transcoders. */
  readonly ffmpegList: Transcoder[] = [];
  usageCounter = 0;

  /** Runs a job with a transcoder. One that fails is never used again. */
  async provideFFmpeg<Result>(
    downloadObserver: DownloadObserver,
    job: (ffmpeg: Transcoder) => Promise<Result>,
  ): Promise<Result> {
    let ffmpeg = this.ffmpegList.pop();
    this.retainUsage();
    try {
      if (!ffmpeg) {
        const { coreBlobURL } = await this.getFFmpegDownloadCache(downloadObserver);
        ffmpeg = new Transcoder();
        ffmpeg.load({ coreURL: coreBlobURL });
      }
      const result = await job(ffmpeg);
      this.ffmpegList.push(ffmpeg);
      return result;
    } catch (error) {
      if (ffmpeg?.loaded) ffmpeg.terminate();
      throw error;
    } finally {
      setTimeout(() => this.releaseUsage(), releaseDelay);
    }
  }

  /** Returns the core. The observer is told only of a download that is still running. */
  async getFFmpegDownloadCache(observer: DownloadObserver): Promise<FFmpegDownload> {
    if (this.downloadCache) return this.downloadCache;
    const key = crypto.randomUUID();
    this.downloadObservers.set(key, observer);
    try {
      this.downloading ??= this.#download();
      this.downloadCache = await this.downloading;
      return this.downloadCache;
    } finally {
      this.downloadObservers.delete(key);
    }
  }

  retainUsage(): void {
    this.usageCounter++;
  }

  releaseUsage(): void {
    this.usageCounter--;
    if (this.usageCounter > 0) return;
    if (this.downloadCache) URL.revokeObjectURL(this.downloadCache.coreBlobURL);
    this.downloadCache = undefined;
    for (const ffmpeg of this.ffmpegList.splice(0)) ffmpeg.terminate();
  }

  async #download(): Promise<FFmpegDownload> {
    const shared: FFmpegDownloadProgress = {
      progress: 0,
      isCancelled: false,
      cancel() {
        this.isCancelled = true;
      },
    };
    const report = (progress: number) => {
      shared.progress = progress;
      for (const observer of this.downloadObservers.values()) observer(shared);
    };
    report(0);
    const timer = setInterval(() => report(shared.progress + (1 - shared.progress) * share), tick);
    try {
      const coreBlobURL = await fetchToMemory('core', this.resources.coreURL, 'text/javascript');
      report(1);
      return { coreBlobURL };
    } catch (error) {
      throw shared.isCancelled ? new FFmpegDownloadCancelledError() : error;
    } finally {
      clearInterval(timer);
      this.downloading = undefined;
    }
  }
}

async function fetchToMemory(name: string, address: string, type: string): Promise<string> {
  try {
    const response = await fetch(address);
    if (!response.ok) throw new Error(`HTTP status ${response.status}`);
    return URL.createObjectURL(new Blob([await response.arrayBuffer()], { type }));
  } catch (error) {
    console.error(`The transcoder's ${name} can't be fetched from ${address}:`, error);
    throw error;
  }
}
