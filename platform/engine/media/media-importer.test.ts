import { expect, test, vi } from 'vitest';
import { FileSystem } from '../api/file-system.ts';
import { BoardFiles } from '../file/board-files.ts';
import type { Conversions } from './conversions.ts';
import type { MediaHooks } from './hooks.ts';
import { mediaImporter } from './media-importer.ts';

const idle = { src: '', pause: () => {}, removeAttribute: () => {}, load: () => {} };

/** The content of a converted file. The browser plays only converted ones. */
type Converted = 'film' | 'sound' | 'broken' | undefined;

/** Imports a file of a camera. `convert` gets the converter's arguments. */
function importFilm(convert: (args: readonly string[]) => Converted) {
  const files = new FileSystem();
  const hooks = {
    MakeMediaElement: (_: string, path: string) => {
      const kind = new TextDecoder().decode(files.readFile(path));
      const size = kind === 'film' ? { videoWidth: 320, videoHeight: 180 } : {};
      return { duration: kind === 'camera' || kind === 'broken' ? Number.NaN : 4, ...size, ...idle };
    },
    MakeMetadataPromise: async () => {},
    WaitForMediaReady: (_: unknown, resolve: (isReady: boolean) => void) => resolve(true),
    DecodeAudioWaveform: (_: unknown, resolve: (samples: undefined) => void) => resolve(undefined),
  };
  const conversions = {
    convert: async (_name: string, _bytes: unknown, args: readonly string[]) => {
      const made = convert(args);
      return made && new TextEncoder().encode(made);
    },
  };
  const muted = vi.fn();
  const importer = mediaImporter(files, hooks as unknown as MediaHooks, conversions as unknown as Conversions, muted);
  const file = { name: 'trip.mts', type: 'video/mp2t', bytes: new TextEncoder().encode('camera') };
  return { muted, result: importer.import(file as never, new BoardFiles(), {}) };
}

test('a video whose sound can’t be converted is imported without it, and the user is told', async () => {
  const { muted, result } = importFilm((args) => (args.includes('-an') ? 'film' : undefined));
  expect((await result).objects).toMatchObject([{ kind: 'film', width: 320 }]);
  expect(muted).toHaveBeenCalledWith('trip.mts');
});

test('a video that can’t be played after conversion is imported without its sound', async () => {
  const { muted, result } = importFilm((args) => (args.includes('-an') ? 'film' : 'broken'));
  expect((await result).objects).toMatchObject([{ kind: 'film' }]);
  expect(muted).toHaveBeenCalledWith('trip.mts');
});

test('a video that has only sound after conversion is refused', async () => {
  await expect(importFilm(() => 'sound').result).rejects.toMatchObject({ reason: 'unplayable' });
});

test('a video that is converted with its sound shows no message', async () => {
  const { muted, result } = importFilm(() => 'film');
  await result;
  expect(muted).not.toHaveBeenCalled();
});
