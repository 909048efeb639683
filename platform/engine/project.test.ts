import { beforeAll, expect, test, vi } from 'vitest';
import { stack } from './editing/arrange.ts';
import { inkLook } from './ink/ink.ts';
import { InkStroke } from './ink/ink-stroke.ts';
import type { Kind } from './kinds/kind.ts';
import { runWithoutScreen } from './no-screen.fixture.ts';
import { objectsOf, openProject, putObject } from './project.fixture.ts';
import type { Project } from './project.ts';
import type { SizedRecord } from './records/index.ts';
import type { Settings } from './settings.ts';
import { toRichText } from './text/rich-text.ts';
import { TextSession } from './text/text-session.ts';
import { move } from './transform.ts';
import { LineInputType, LineType, WhiteboardObjectType } from './vocabulary.ts';

beforeAll(() => {
  runWithoutScreen();
  vi.stubGlobal('Path2D', class {});
});

const boundsOf = ({ width, height }: SizedRecord) => ({ left: 0, top: 0, right: width, bottom: height });
const kinds = ['shape', 'text'].map(
  (kind) => ({ kind, type: WhiteboardObjectType.Shape, boundsOf, draw: () => {} }) as unknown as Kind,
);
const open = (settings: Partial<Settings> = {}) => openProject(kinds, settings);
const kindsOf = (project: Project) => objectsOf(project).map(({ kind }) => kind);

test('a recognised line is a shape, and taking that back leaves the line as it was drawn', () => {
  const project = open({ isDrawingRecognitionEnabled: true });
  const look = inkLook({ red: 0, green: 0, blue: 0, alpha: 255 }, LineType.Pen, 1);
  const stroke = new InkStroke(look, { thickness: 4, input: LineInputType.Mouse });
  project.strokes.begin('hand', stroke, project);
  for (let at = 0; at <= 50; at++) stroke.add(100 + 4 * at, 100, 8 * at);
  project.strokes.end('hand');
  expect(kindsOf(project)).toEqual(['shape']);
  project.history.undo();
  expect(kindsOf(project)).toEqual(['stroke']);
  project.history.undo();
  expect(kindsOf(project)).toEqual([]);
});

test('two objects change places under a third as often as one likes', () => {
  const project = open();
  for (const [order, id] of ['a', 'b', 'c'].entries()) putObject(project, id, order);
  for (let round = 0; round < 200; round++) {
    const [lowest, next] = objectsOf(project).map(({ id }) => id);
    project.selection.select([lowest!]);
    stack(project, 'forward');
    expect(objectsOf(project).map(({ id }) => id)).toEqual([next, lowest, 'c']);
  }
});

test.each([true, false])('a text that is written under another one joins it if the settings say so: %s', (isOn) => {
  const project = open({ autoGroupText: isOn });
  for (const [order, id] of ['a', 'b'].entries()) {
    const text = toRichText(id);
    putObject(project, id, order, { kind: 'text', text, transform: move(0, 30 * order) });
    project.selection.select([id]);
    new TextSession(project, project.document.record(id) as never, () => {}, 'made').end();
  }
  expect([...project.selection.ids].sort()).toEqual(isOn ? ['a', 'b'] : ['b']);
});
