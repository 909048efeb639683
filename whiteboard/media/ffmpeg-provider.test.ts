/*
 * Runs conversions through MultimediaConverter and FFmpegProvider with a fake Worker, a fake fetch
 * and a fake clock. Replies take a second and the usual download 900 ms, so a test starts a
 * conversion, advances the clock, and then looks at the pool. The made array collects the workers
 * and exitCode sets the result of exec; both are reset before each test.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { FFmpegDownloadCancelledError, FFmpegProvider } from './ffmpeg-provider.ts';
import { MultimediaConverter } from './multimedia-converter.ts';

const made: { terminate: ReturnType<typeof vi.fn> }[] = [];
let exitCode = 0;

/** Replies to every request as the real worker does. */
class CoreWorker extends EventTarget {
  readonly terminate = vi.fn();

  constructor() {
    super();
    made.push(this);
  }

  postMessage({ id, call }: { id: number; call: string }): void {
    const tell = (data: object) => this.dispatchEvent(new MessageEvent('message', { data }));
    setTimeout(() => {
      if (call === 'exec') tell({ progress: 0.5 });
      tell({ id, answer: call === 'exec' ? exitCode : call === 'readFile' ? new Uint8Array([7]) : undefined });
    }, 1000);
  }
}

beforeEach(() => {
  vi.useFakeTimers();
  made.length = 0;
  exitCode = 0;
  vi.stubGlobal('Worker', CoreWorker);
  vi.stubGlobal('fetch', async () => {
    await new Promise((resolve) => setTimeout(resolve, 900));
    return new Response('core');
  });
});

afterEach(() => vi.useRealTimers());

function converter() {
  const files = new Map([['/projects/clip.mov', new Uint8Array([1])]]);
  const engineFiles = {
    readFile: (path: string) => files.get(path)!,
    writeFile: (path: string, bytes: Uint8Array<ArrayBuffer>) => void files.set(path, bytes),
  };
  const converter = new MultimediaConverter(engineFiles as never, new FFmpegProvider());
  const run = (hear: (progress: { progress: number; isCancelled: boolean }) => void = () => {}) =>
    converter.convert('/projects/clip.mov', '/projects/clip.mp4', [], hear);
  return { run, files, provider: converter.ffmpegProvider };
}

test('two simultaneous conversions share one download, and a third one reuses their transcoders', async () => {
  const { run, files, provider } = converter();
  const reports: number[] = [];
  const both = Promise.all([run(({ progress }) => reports.push(Math.round(progress * 100) / 100)), run()]);
  // Ticks at 400 and 800 ms bring the download to 0.2 and 0.36, which count a tenth: 0.02 and
  // 0.036. Its end gives 0.1, and half of exec adds 0.5 * 0.9, so 0.55.
  await vi.advanceTimersByTimeAsync(7000);
  await both;
  expect(reports).toEqual([0, 0.02, 0.04, 0.1, 0.55]);
  expect(files.get('/projects/clip.mp4')).toEqual(new Uint8Array([7]));
  expect([made.length, provider.ffmpegList.length]).toEqual([2, 2]);

  // The first two uses end after about 6 seconds and are released a minute later, while the third,
  // started at 37 seconds, still counts. The pool therefore survives until the third is released,
  // between 87 and 107 seconds.
  await vi.advanceTimersByTimeAsync(30_000);
  const third = run();
  await vi.advanceTimersByTimeAsync(50_000);
  await third;
  expect([made.length, provider.ffmpegList.length]).toEqual([2, 2]);
  await vi.advanceTimersByTimeAsync(20_000);
  expect([provider.ffmpegList.length, provider.downloadCache]).toEqual([0, undefined]);
  expect(made.every(({ terminate }) => terminate.mock.calls.length === 1)).toBe(true);
});

test.each([
  ['fails', 1, false, 'Transcoding failed, result: 1'],
  ['is cancelled', 0, true, 'called FFmpeg.terminate()'],
])('a transcoder whose conversion %s is never used again', async (_, code, isCancelled, message) => {
  exitCode = code;
  const { run, provider } = converter();
  // The expectation is attached before the clock moves, so the rejection is handled when it comes.
  // Cancelling during the download doesn't stop the fetch here; the transcoder is terminated at
  // its first progress report.
  const failed = expect(run((progress) => Object.assign(progress, { isCancelled }))).rejects.toThrow(message);
  await vi.advanceTimersByTimeAsync(7000);
  await failed;
  expect([provider.ffmpegList.length, made[0]!.terminate.mock.calls.length]).toEqual([0, 1]);
});

test('if the transcoder can’t be downloaded, the conversion fails, and the next one tries again', async () => {
  vi.spyOn(console, 'error').mockImplementation(() => {});
  vi.stubGlobal('fetch', async () => new Response('', { status: 404 }));
  const { run, provider } = converter();
  await expect(run()).rejects.toThrow('404');
  // The handler cancels at the first report, so the same 404 now turns into the cancellation
  // error.
  await expect(run((progress) => Object.assign(progress, { isCancelled: true }))).rejects.toThrow(
    FFmpegDownloadCancelledError,
  );
  expect([provider.downloadObservers.size, provider.downloading]).toEqual([0, undefined]);
});
