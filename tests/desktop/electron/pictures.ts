/*
 * Takes thumbnails of displays and windows and wraps each one in a small image object that holds a
 * data address. `thumbnails` gathers the sources of the wanted types, has `chromeScreen` paint the
 * area each covers, and lists screens before windows.
 */
import { screen } from './screen.ts';
import { chromeScreen } from './screen-picture.ts';
import { windows } from './windows.ts';

export interface Picture {
  isEmpty(): boolean;
  toDataURL(): string;
  toPNG(): Buffer;
  resize(size: object): Picture;
  addRepresentation(representation: { scaleFactor: number; dataURL: string }): void;
}

export function picture(given: string): Picture {
  let address = given;
  return {
    isEmpty: () => address === '',
    toDataURL: () => address,
    // Decodes what follows the first comma of the data address; an address without a comma gives
    // an empty buffer.
    toPNG: () => Buffer.from(address.split(',')[1] ?? '', 'base64'),
    resize: () => picture(address),
    addRepresentation: ({ dataURL }) => {
      address = dataURL;
    },
  };
}

interface Wanted {
  types: readonly ('screen' | 'window')[];
  thumbnailSize?: { width: number; height: number };
}

export async function thumbnails({ types, thumbnailSize = { width: 150, height: 150 } }: Wanted) {
  const screens = types.includes('screen') ? screen.getAllDisplays() : [];
  // A window's thumbnail is cut from the desktop at its bounds, so it also shows windows that
  // overlap it.
  const shown = types.includes('window') ? [...windows.values()].filter((window) => window.isVisible()) : [];
  return Promise.all([
    ...screens.map(async ({ id, label, bounds }) => ({
      id: `screen:${id}:0`,
      name: label,
      display_id: `${id}`,
      thumbnail: picture(await chromeScreen(bounds, thumbnailSize)),
    })),
    ...shown.map(async (window) => ({
      id: window.getMediaSourceId(),
      name: window.webContents.getTitle(),
      display_id: '',
      thumbnail: picture(await chromeScreen(window.getBounds(), thumbnailSize)),
    })),
  ]);
}
