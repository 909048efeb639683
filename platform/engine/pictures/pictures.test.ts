import { beforeAll, expect, test, vi } from 'vitest';
import { runWithoutScreen } from '../no-screen.fixture.ts';
import { Pictures, type Viewer } from './pictures.ts';

// Pictures are read by the browser, in workers.
vi.mock('./source.ts', () => ({
  sourceFor: () => Promise.resolve({ measure: () => Promise.resolve({ width: 100, height: 100 }) }),
}));

beforeAll(runWithoutScreen);

test('a picture appears on the board even if a thumbnail was drawn while it loaded', async () => {
  const pictures = new Pictures(() => new Blob(['picture']));
  const again = vi.fn();
  const draw = (again: Viewer['again']) => {
    const viewer = {
      id: 'photo',
      scale: 1,
      seen: { left: 0, top: 0, right: 9, bottom: 9 },
      isInView: () => true,
      again,
    };
    return pictures.draw({} as CanvasRenderingContext2D, { file: 'f', width: 100, height: 100 }, viewer);
  };
  expect([draw(again), draw(undefined)]).toEqual(['coming', 'coming']);
  await expect.poll(() => again).toHaveBeenCalled();
});
