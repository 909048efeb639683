import { beforeAll, expect, test, vi } from 'vitest';
import { picture } from '../kinds/picture.ts';
import { runWithoutScreen } from '../no-screen.fixture.ts';
import { openProject, putObject } from '../project.fixture.ts';
import { offsetToFreeSpace } from './free-place.ts';

beforeAll(() => {
  runWithoutScreen();
  vi.stubGlobal('Path2D', class {});
});

test('without free space in view, a new equation may cover a picture, but no text', () => {
  // Nothing is in view on a board without a page.
  const project = openProject([picture, { ...picture, kind: 'text' }] as never);
  const wanted = { left: 0, top: 0, right: 50, bottom: 50 };
  putObject(project, 'map', 1, { kind: 'picture' });
  expect(offsetToFreeSpace(project, wanted)).toBe(0);
  putObject(project, 'answer', 2, { kind: 'text' });
  expect(offsetToFreeSpace(project, wanted)).toBeGreaterThanOrEqual(20);
});

test('a new equation is placed above a shape that leaves no room below it', () => {
  const project = openProject([picture] as never, {}, { width: 1000, height: 600 });
  putObject(project, 'figure', 1, { kind: 'picture', height: 300, transform: [1, 0, 0, 1, 0, 250] });
  const wanted = { left: 0, top: 275, right: 50, bottom: 325 };
  expect(wanted.bottom + offsetToFreeSpace(project, wanted)).toBeLessThan(250);
});
