import { beforeAll, expect, test } from 'vitest';
import { Display } from '../api/display.ts';
import { Engine } from '../api/engine.ts';
import { runWithoutScreen } from '../no-screen.fixture.ts';
import type { BoardRecord, ObjectRecord } from '../records/index.ts';
import { md5 } from './md5.ts';
import { readProjectFile, writeProjectFile } from './project-file.ts';

beforeAll(runWithoutScreen);

const photo = new TextEncoder().encode('a photo');
const file = md5(photo);
const records = [
  { kind: 'project', id: 'project', name: 'Seas', size: { width: 1920, height: 1080 } },
  { kind: 'slide', id: 'second', order: 7 },
  { kind: 'slide', id: 'first', order: 3 },
  { kind: 'file', id: file, name: 'sea.png', type: 'image/png', byteLength: photo.length },
  { kind: 'group', id: 'group', slide: 'first', order: 1 },
  { kind: 'picture', id: 'sea', slide: 'first', order: 2, group: 'group', file, width: 3, height: 2 },
  {
    ...{ kind: 'recording', id: 'recording-first', slide: 'first', framesPerSecond: 30, sounds: {} },
    clips: [{ source: 0, duration: 9 }],
    events: { event: { frame: 1, changes: [{ type: 'remove', id: 'sea' }] } },
  },
  { kind: 'group', id: 'stray', slide: 'of nobody', order: 1 },
] as readonly (BoardRecord & Record<string, unknown>)[];

test('importing a board twice adds its slides twice at the end, and undo removes them', async () => {
  const saved = await writeProjectFile({ records, files: new Map([[file, new Blob([photo])]]) });
  const context = await new Engine().startFromFile({ file: saved, display: new Display('none') });
  const before = [...context.saved.records];
  const board = await readProjectFile(saved);
  context.join(board);
  context.join(board);

  const all = context.saved.records;
  expect(all).toEqual(expect.arrayContaining(before));
  const slides = all.filter(({ kind }) => kind === 'slide') as (BoardRecord & { order: number })[];
  slides.sort((one, other) => one.order - other.order);
  expect(slides.map(({ id }) => (before.some((old) => old.id === id) ? id : 'new'))).toEqual(
    'first second new new new new'.split(' '),
  );
  const pictures = all.filter(({ kind }) => kind === 'picture') as ObjectRecord[];
  expect(pictures.map(({ slide }) => slides.findIndex(({ id }) => id === slide))).toEqual([0, 2, 4]);
  expect(pictures.map(({ group }) => all.find(({ id }) => id === group)?.kind)).toEqual(['group', 'group', 'group']);
  expect(new Set(pictures.map(({ group }) => group)).size).toBe(3);
  for (const { id, slide } of pictures) {
    const changes = [{ type: 'remove', id }];
    expect(context.saved.records).toContainEqual(
      expect.objectContaining({ id: `recording-${slide}`, slide, events: { event: { frame: 1, changes } } }),
    );
  }
  expect(all.filter(({ kind }) => kind === 'file')).toHaveLength(1);
  expect(context.slides.currentId).toBe(slides[4]!.id);

  context.editor.undo();
  context.editor.undo();
  expect(context.saved.records).toEqual(before);
  context.join(board, true);
  expect(context.saved.records.filter(({ kind }) => kind === 'slide' || kind === 'picture')).toHaveLength(3);
  context.editor.undo();
  expect(context.saved.records).toEqual(before);
  const tooMany = Array.from({ length: 999 }, (_, at) => ({ kind: 'slide', id: `${at}`, order: at }));
  expect(() => context.join({ ...board, records: tooMany })).toThrow('The file is too large');
  expect(context.saved.records).toEqual(before);
});
