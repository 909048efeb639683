import { readFileSync } from 'node:fs';
import { extname } from 'node:path';

const types: Record<string, string> = {
  '.png': 'image/png',
  '.ico': 'image/x-icon',
  '.svg': 'image/svg+xml',
  '.jpg': 'image/jpeg',
};

const read = new Map<string, string>();

/** A picture that the screen can show: a data address as it is, a file as one. A missing file is an empty picture. */
export function asPicture(image: string): string {
  if (image === '' || image.startsWith('data:')) return image;
  const known = read.get(image);
  if (known !== undefined) return known;
  let picture = '';
  try {
    picture = `data:${types[extname(image).toLowerCase()] ?? 'image/png'};base64,${readFileSync(image, 'base64')}`;
  } catch {
    // The screen draws its own sign for a window or tray without a picture.
  }
  read.set(image, picture);
  return picture;
}
