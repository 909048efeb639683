import { expect, test } from 'vitest';
import { DocumentImportMode as Mode } from '../vocabulary.ts';
import { layOutPages } from './page-layout.ts';

const page = { width: 600, height: 800 };
const slide = { width: 1920, height: 1080, isClosed: false, isBackwards: false };
const pages = (count: number) => Array.from({ length: count }, () => page);

test.each([
  ['a grid of four pages', Mode.Grid, 4],
  ['a stack of 300 pages', Mode.DiagonalStack, 300],
  ['a single page', Mode.Vertical, 1],
])('%s fits on the slide', (_, mode, count) => {
  for (const { middle, scale } of layOutPages(pages(count), mode, slide)) {
    expect(Math.abs(middle.x) + (scale * page.width) / 2).toBeLessThanOrEqual(960);
    expect(Math.abs(middle.y) + (scale * page.height) / 2).toBeLessThanOrEqual(540);
  }
});

test('pages of a long document may extend beyond a slide, but never beyond a placeholder', () => {
  const reach = (isClosed: boolean) =>
    Math.max(
      ...layOutPages(pages(300), Mode.Grid, { ...slide, isClosed }).map(
        ({ middle, scale }) => Math.abs(middle.x) + (scale * page.width) / 2,
      ),
    );
  expect(reach(false)).toBeGreaterThan(960);
  expect(reach(true)).toBeLessThanOrEqual(960);
  const column = layOutPages(pages(300), Mode.Vertical, slide);
  expect(column[0]!.middle).toEqual({ x: 0, y: 0 });
  expect(column[299]!.middle.y).toBeGreaterThan(299 * 900);
});

test('for a right-to-left language, pages are laid out from right to left', () => {
  const [first, second] = layOutPages(pages(2), Mode.Horizontal, { ...slide, isBackwards: true });
  expect(second!.middle.x).toBeLessThan(first!.middle.x);
});
