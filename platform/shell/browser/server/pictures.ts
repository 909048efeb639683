import { readFileSync } from 'node:fs';
import { extname } from 'node:path';

const types: Record<string, string> = {
  '.png': 'image/png',
  '.ico': 'image/x-icon',
  '.svg': 'image/svg+xml',
  '.jpg': 'image/jpeg',
};

const read = new Map<string, string>();

/**
 * Returns a picture as a data address, which the screen can show. Data addresses are returned unchanged. If the file is
 * missing, the result is empty.
 */
export function toDataUrl(image: string): string {
  if (image === '' || image.startsWith('data:')) return image;
  const known = read.get(image);
  if (known !== undefined) return known;
  let picture = '';
  try {
    picture = `data:${types[extname(image).toLowerCase()] ?? 'image/png'};base64,${readFileSync(image, 'base64')}`;
  } catch {
    // The screen draws a default icon for a window or tray without a picture.
  }
  read.set(image, picture);
  return picture;
}
