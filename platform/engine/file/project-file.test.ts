import { createHash } from 'node:crypto';
import { strToU8, unzipSync, zipSync } from 'fflate';
import { expect, test } from 'vitest';
import type { BoardRecord, FileRecord, StrokeRecord } from '../records/index.ts';
import { md5 } from './md5.ts';
import { md5Of } from './md5-of.ts';
import { type ProjectFileError, readProjectFile, writeProjectFile } from './project-file.ts';

const bytes = (length: number): Uint8Array<ArrayBuffer> => Uint8Array.from({ length }, (_, at) => (at * 31) % 251);

test('the hash of a file is the one that everybody else finds', async () => {
  for (const length of [0, 1, 55, 56, 63, 64, 65, 119, 120, 5000, 2 ** 20, 2 ** 20 + 77]) {
    const content = bytes(length);
    const hash = createHash('md5').update(content).digest('hex');
    expect([md5(content), await md5Of(new Blob([content]))], `${length}`).toEqual([hash, hash]);
  }
});

const stroke: StrokeRecord = {
  kind: 'stroke',
  id: 'line',
  slide: 'slide',
  order: 1,
  samples: [0, 0, 0, -1, 10, 10, 16, 0.5],
  lineType: 2,
  color: '#000000',
  thickness: 2,
  hardness: 1,
  input: 1,
};

test('a board comes back with its files, and with what only a newer version knows', async () => {
  const picture = bytes(300);
  const id = md5(picture);
  const file: FileRecord = { kind: 'file', id, name: 'sun.png', type: 'image/png', byteLength: 300 };
  const unknown = [
    { kind: 'hologram', id: 'h', depth: 3 },
    { ...stroke, id: 'odd', samples: 'later' },
  ];
  const note = { from: 'here' };
  const files = new Map([[id, new Blob([picture])]]);
  const saved = await writeProjectFile({ records: [stroke, file], unknown, files, note });
  const read = await readProjectFile(saved);
  expect(read).toMatchObject({ records: [stroke, file], unknown, note });
  expect(new Uint8Array(await read.files.get(id)!.arrayBuffer())).toEqual(picture);
  // Other programs can open it, too.
  const others = unzipSync(new Uint8Array(await saved.arrayBuffer()));
  expect(Object.keys(others)).toEqual(['board.json', `files/${id}`]);
  expect(others[`files/${id}`]).toEqual(picture);
});

const zipped = (board: unknown, files = {}) =>
  zipSync({ 'board.json': strToU8(JSON.stringify(board)), ...files }) as Uint8Array<ArrayBuffer>;
const truthful = zipped({ version: 1, records: [stroke] });

/** A board with a note of this many levels, together with the board itself. */
function deep(levels: number): Uint8Array<ArrayBuffer> {
  const note = '['.repeat(levels - 1) + ']'.repeat(levels - 1);
  return zipSync({ 'board.json': strToU8(`{"version":1,"records":[],"note":${note}}`) }) as Uint8Array<ArrayBuffer>;
}

const manyFiles = Object.fromEntries(Array.from({ length: 10_001 }, (_, at) => [`files/${at}`, new Uint8Array()]));

/** Changes the unpacked size of each entry in the list at the end of the archive. */
function boasting(size: number): Uint8Array<ArrayBuffer> {
  const file = truthful.slice();
  const view = new DataView(file.buffer);
  for (let at = 0; at < file.length - 4; at++)
    if (view.getUint32(at, true) === 0x02014b50) view.setUint32(at + 24, size, true);
  return file;
}

test.each<[string, Uint8Array<ArrayBuffer>, ProjectFileError['reason']]>([
  ['nothing', bytes(0), 'other'],
  ['no zip', bytes(500), 'other'],
  ['a file whose copy broke off', truthful.subarray(0, truthful.length / 2), 'damaged'],
  ['a zip of something else', zipSync({ 'notes.txt': bytes(9) }) as Uint8Array<ArrayBuffer>, 'other'],
  ['a board without records', zipped({ version: 1 }), 'damaged'],
  ['a board of a newer version', zipped({ version: 2, records: [] }), 'newer'],
  ['a file that claims to be larger than any memory', boasting(2 ** 32 - 9), 'tooLarge'],
  ['a file that holds more than it says', boasting(9), 'damaged'],
  ['a file that holds less than it says', boasting(9000), 'damaged'],
  ['a file of very many', zipped({ version: 1, records: [] }, manyFiles), 'tooLarge'],
  ['a file of lists in lists', deep(101), 'damaged'],
])('%s is refused', async (_, file, reason) => {
  await expect(readProjectFile(new Blob([file]))).rejects.toMatchObject({ name: 'ProjectFileError', reason });
});

test('a text on a board may be full of brackets', async () => {
  const note = '\\"[{'.repeat(200);
  expect(await readProjectFile(await writeProjectFile({ records: [], note }))).toMatchObject({ note });
});

test('a teacher’s own board is opened even if it has become too large for a file from outside', async () => {
  const large = new Blob([boasting(300 * 2 ** 20)]);
  await expect(readProjectFile(large)).rejects.toMatchObject({ reason: 'tooLarge' });
  // It is unpacked, which shows that there is less in it.
  await expect(readProjectFile(large, { isOwn: true })).rejects.toMatchObject({ reason: 'damaged' });
});

test('a file that is not what its hash says is left out', async () => {
  const file = zipped({ version: 1, records: [] }, { [`files/${'0'.repeat(32)}`]: bytes(9) });
  expect((await readProjectFile(new Blob([file]))).files.size).toBe(0);
});

test.each<[string, object]>([
  ['a sample too few', { samples: [0, 0, 0] }],
  ['an endless number', { thickness: 1e300 }],
  ['a colour that is none', { color: 'url(//evil)' }],
  ['a transform that leaves nothing', { transform: [0, 0, 0, 0, 5, 5] }],
  ['a wipe without a way', { wipes: { one: { radius: 4 } } }],
  ['a field that every object has', JSON.parse('{"__proto__":{"kind":"x"}}')],
  ['something large that nobody knows', { glitter: 'x'.repeat(100_000) }],
])('a record with %s does not reach the board', async (_, values) => {
  const record = { ...stroke } as unknown as BoardRecord;
  for (const [name, value] of Object.entries(values)) Object.defineProperty(record, name, { value, enumerable: true });
  const { records, unknown } = await readProjectFile(new Blob([zipped({ version: 1, records: [record] })]));
  expect([records.length, unknown.length]).toEqual([0, 1]);
});
