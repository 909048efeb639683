/*
 * Builds a board file in memory whose photos are large on the wire yet easy to recognise on
 * screen. Random pixels hardly compress, so the pixel count sets the download size, while one flat
 * colour in the centre tells a test which photo it sees. Each photo's MD5 ties its file record,
 * its picture and its bytes together.
 */
import { randomBytes } from 'node:crypto';
import { md5Of, writeProjectFile } from '#platform/engine/file';
import { type BoardRecord, type FileRecord, type PictureRecord, projectId } from '#platform/engine/records';
import { pngOf, type TestFile } from './files.fixture.ts';

/** A board with a photo of about 3 * side * side bytes on each slide. */
export async function boardOfPhotos(colors: readonly string[], side: number): Promise<TestFile> {
  const size = { width: 1600, height: 900 };
  const project = { kind: 'project', id: projectId, name: 'Photos', size, initialSize: size };
  const records: BoardRecord[] = [project];
  const files = new Map<string, Blob>();
  for (const [order, color] of colors.entries()) {
    const content = new Blob([photoOf(color, side) as Uint8Array<ArrayBuffer>]);
    const id = await md5Of(content);
    const slide = `slide-${order}`;
    const file: FileRecord = { kind: 'file', id, name: `${order}.png`, type: 'image/png', byteLength: content.size };
    const picture: PictureRecord = { kind: 'picture', id: `picture-${order}`, slide, order: 1, file: id, ...size };
    // The key must be the same id that the file record and the picture carry, as it links them to
    // the bytes.
    files.set(id, content);
    records.push({ kind: 'slide', id: slide, order } as BoardRecord, file, picture);
  }
  const board = await writeProjectFile({ records, unknown: [], files });
  return { name: 'Photos.zenthra', bytes: new Uint8Array(await board.arrayBuffer()) };
}

/** Noise around a plain middle. */
export function photoOf(color: string, side: number): Uint8Array {
  // Each row has one filter byte and then three bytes per pixel, so side 500 gives 500 * 1501
  // bytes.
  const rows = randomBytes(side * (3 * side + 1));
  const plain = Buffer.from(color.slice(1), 'hex');
  for (let y = 0; y < side; y += 1) {
    const start = y * (3 * side + 1);
    // PNG knows only the filter types 0 to 4, so a random byte here could make the row unreadable.
    // 0 means unfiltered.
    rows[start] = 0;
    if (y < side * 0.4 || y > side * 0.6) continue;
    for (let x = Math.ceil(side * 0.4); x < side * 0.6; x += 1) plain.copy(rows, start + 1 + 3 * x);
  }
  return pngOf(side, side, rows);
}
