import { beforeAll, expect, test } from 'vitest';
import { Display } from '../api/display.ts';
import { Engine } from '../api/engine.ts';
import type { FileToImport } from '../api/import.ts';
import type { ProjectContext } from '../api/project-context.ts';
import { md5 } from '../file/md5.ts';
import { writeProjectFile } from '../file/project-file.ts';
import { picture } from '../kinds/picture.ts';
import { runWithoutScreen } from '../no-screen.fixture.ts';
import type { BoardRecord, ObjectRecord } from '../records/index.ts';
import { selectionExtension } from './selection-file.ts';

beforeAll(runWithoutScreen);

const photo = new TextEncoder().encode('a photo');
const file = md5(photo);
const fileRecord = { kind: 'file', id: file, name: 'sea.png', type: 'image/png', byteLength: photo.length };
const wipes = { wipe: { way: [0, 0, 1, 1], radius: 0.1 } };
const sea = {
  kind: 'picture',
  id: 'sea',
  slide: 'slide',
  order: 2,
  group: 'group',
  file,
  width: 30,
  height: 20,
  wipes,
};
const objects = [
  { kind: 'slide', id: 'slide', order: 0 },
  { kind: 'group', id: 'group', slide: 'slide', order: 1 },
  sea,
  { ...sea, id: 'other', order: 3 },
] as readonly BoardRecord[];

async function open(records: readonly BoardRecord[], contents = new Map([[file, new Blob([photo])]])) {
  const engine = new Engine();
  engine.kinds.register(picture);
  const board = await writeProjectFile({ records, files: contents });
  const context = await engine.startFromFile({ file: board, display: new Display('none') });
  const paste = async (selection: Blob) => {
    engine.FS.writeFile('selection', new Uint8Array(await selection.arrayBuffer()));
    await context.import.import([
      { filePath: 'selection', fileName: `a.${selectionExtension}`, fit: { value: 0 } } as FileToImport,
    ]);
  };
  return { engine, context, paste };
}

const objectsOn = ({ saved }: ProjectContext) => saved.records.filter((record) => 'order' in record) as ObjectRecord[];

test('a selection pasted twice into another board keeps its groups, erased parts and files', async () => {
  const { engine, context } = await open([fileRecord as BoardRecord, ...objects]);
  context.editor.selection.selectAll(false);
  const selection = await context.editor.selection.selectionClipboardData(engine.FS, 'a type');
  expect(selection.type).toBe('a type');

  const { context: other, paste } = await open([objects[0]!], new Map());
  await paste(selection);
  await paste(selection);
  expect(await other.getFile(file)?.text()).toBe('a photo');
  expect(other.saved.records).toContainEqual(fileRecord);
  const pictures = objectsOn(other).filter(({ kind }) => kind === 'picture');
  const groups = objectsOn(other).filter(({ kind }) => kind === 'group');
  expect(pictures.map(({ wipes }) => wipes)).toEqual([wipes, wipes, wipes, wipes]);
  expect(new Set(pictures.map(({ group }) => group))).toEqual(new Set(groups.map(({ id }) => id)));
  expect([groups.length, new Set(pictures.map(({ transform }) => String(transform))).size]).toEqual([2, 2]);
  expect(pictures.some(({ id }) => ['sea', 'other'].includes(id))).toBe(false);
});

test('a selection that is still being read when another board opens comes onto the one for which it was pasted', async () => {
  const { engine, context } = await open([fileRecord as BoardRecord, ...objects]);
  context.editor.selection.selectAll(false);
  const { context: shown, paste } = await open([objects[0]!], new Map());
  const { context: left } = await open([objects[0]!], new Map());
  shown.import.holdBoard = () => async (work) => work(left.import);
  await paste(await context.editor.selection.selectionClipboardData(engine.FS, 'a type'));
  expect([shown, left].map((board) => objectsOn(board).filter(({ kind }) => kind === 'picture').length)).toEqual([
    0, 2,
  ]);
  expect(await left.getFile(file)?.text()).toBe('a photo');
});

test.each([
  ['data that isn’t a selection', async () => new Blob(['{}']), 'damaged'],
  [
    'a selection with a file that doesn’t match its hash',
    () =>
      writeProjectFile({
        records: [fileRecord as BoardRecord, ...objects],
        files: new Map([[file, new Blob(['another photo'])]]),
      }),
    'damaged',
  ],
  ['objects of unknown kinds', () => writeProjectFile({ records: objects.slice(0, 2) }), 'unknown'],
])('pasting %s fails without changing the board', async (_, make, reason) => {
  const { context, paste } = await open([objects[0]!], new Map());
  const before = context.saved.records;
  await expect(paste(await make())).rejects.toMatchObject({ name: 'ImportError', reason });
  expect(context.saved.records).toEqual(before);
});
