import { beforeAll, expect, test } from 'vitest';
import { readProjectFile, writeProjectFile } from '../file/project-file.ts';
import { runWithoutScreen } from '../no-screen.fixture.ts';
import type { BoardRecord } from '../records/index.ts';
import { Display } from './display.ts';
import { Engine } from './engine.ts';

beforeAll(runWithoutScreen);

const slide = { kind: 'slide', id: 'slide', order: 0 };

test.each<[string, BoardRecord[], unknown[], boolean]>([
  ['a slide alone', [slide], [], true],
  ['what only a newer version can show', [slide], [{ kind: 'hologram', id: 'h', slide: 'slide' }], false],
  ['something on a slide that is damaged', [{ kind: 'group', id: 'g', slide: 'odd', order: 1 } as never], [], false],
])('a board with %s is kept if it holds anything', async (_, records, unknown, isEmpty) => {
  const file = await writeProjectFile({ records, unknown });
  const context = await new Engine().startFromFile({ file, display: new Display('none') });
  expect(context.isEmpty).toBe(isEmpty);
  const saved = await readProjectFile(await context.export());
  expect(saved.records).toEqual(expect.arrayContaining(records));
  expect(saved.unknown).toEqual(unknown);
});
