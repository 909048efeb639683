import { createHash } from 'node:crypto';
import { strToU8, zipSync } from 'fflate';
import { expect, test } from 'vitest';
import type { BoardRecord, FileRecord, StrokeRecord } from '../records/index.ts';
import { md5 } from './md5.ts';
import { ProjectFileError, readProjectFile, writeProjectFile } from './project-file.ts';

const bytes = (length: number) => Uint8Array.from({ length }, (_, at) => (at * 31) % 251);

test('the hash of a file is the one that everybody else finds', () => {
  for (const length of [0, 1, 55, 56, 63, 64, 65, 119, 120, 5000]) {
    const content = bytes(length);
    expect(md5(content), `${length}`).toBe(createHash('md5').update(content).digest('hex'));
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
  const saved = await writeProjectFile({ records: [stroke, file], unknown, files: new Map([[id, picture]]) });
  expect(await readProjectFile(saved)).toEqual({ records: [stroke, file], unknown, files: new Map([[id, picture]]) });
});

const zipped = (board: unknown, files = {}) => zipSync({ 'board.json': strToU8(JSON.stringify(board)), ...files });
const truthful = zipped({ version: 1, records: [stroke] });

const manyFiles = Object.fromEntries(Array.from({ length: 10_000 }, (_, at) => [`files/${at}`, new Uint8Array()]));

function boasting(): Uint8Array {
  const file = truthful.slice();
  const view = new DataView(file.buffer);
  for (let at = 0; at < file.length - 4; at++)
    if (view.getUint32(at, true) === 0x02014b50) view.setUint32(at + 24, 2 ** 32 - 9, true);
  return file;
}

test.each([
  ['no zip', bytes(500), 'The file is damaged or no whiteboard'],
  ['half a file', truthful.subarray(0, truthful.length / 2), 'The file is damaged or no whiteboard'],
  ['a zip of something else', zipSync({ 'notes.txt': bytes(9) }), 'The file is no whiteboard'],
  ['a board without records', zipped({ version: 1 }), 'The file is damaged'],
  ['a board of a newer version', zipped({ version: 2, records: [] }), 'The file was made by a newer version'],
  ['a file that claims to be larger than it can be', boasting(), 'The file is damaged or no whiteboard'],
  ['a file of very many', zipped({ version: 1, records: [] }, manyFiles), 'The file is too large'],
])('%s is refused', async (_, file, message) => {
  await expect(readProjectFile(file)).rejects.toThrow(new ProjectFileError(message));
});

test('a file that is not what its hash says is left out', async () => {
  const { files } = await readProjectFile(
    zipped({ version: 1, records: [] }, { [`files/${'0'.repeat(32)}`]: bytes(9) }),
  );
  expect(files.size).toBe(0);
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
  const { records, unknown } = await readProjectFile(zipped({ version: 1, records: [record] }));
  expect([records.length, unknown.length]).toEqual([0, 1]);
});
