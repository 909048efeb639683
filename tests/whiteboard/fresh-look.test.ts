import { expect } from 'vitest';
import { type Board, type Room, test } from './board.fixture.ts';
import { RandomChanges } from './random-changes.fixture.ts';

test.for([3, 7, 8, 14])('after random changes (%i) a board looks as on a new page', async (seed, { room, board }) => {
  const changes = new RandomChanges(board, seed);
  await changes.make(40);
  const fresh = await openAgain(room, board);
  // Fonts and pictures may still be on their way to the screens.
  const message = changes.made.join(', ');
  await expect.poll(() => countOtherPixels(board, fresh), { message }).toBeLessThan(10);
  await fresh.close();
});

/** Opens the same document on a new page, at the same place. */
async function openAgain(room: Room, { page }: Board): Promise<Board> {
  const board = await page.evaluate(async () => {
    const { context, renderer } = window.whiteboard;
    const file = await window.whiteboard.exportProject();
    const bytes = [...new Uint8Array(await file!.arrayBuffer())];
    return { bytes, slide: context!.engine!.slides.currentId, part: renderer.visibleModelRect()! };
  });
  const fresh = await room.open();
  await fresh.page.evaluate(async ({ bytes, slide, part }) => {
    const sdk = window.whiteboard;
    sdk.unloadProject();
    sdk.settings.setUseTransparentBackground(false);
    await sdk.startFromFile(new File([Uint8Array.from(bytes)], 'board.zenthra'));
    await sdk.slides.changeToId(slide);
    sdk.renderer.zoomToFit(part);
    // This waits for everything that the slide shows.
    await sdk.slides.getThumbnail(slide);
  }, board);
  return fresh;
}

/**
 * Counts the pixels that differ by more than a tenth from all those around the same place on the other page. A few do:
 * the edges of what was drawn piece by piece are smoothed a little differently.
 */
async function countOtherPixels(board: Board, fresh: Board): Promise<number> {
  const picture = await board.page.evaluate(() => document.querySelector('canvas')!.toDataURL());
  return fresh.page.evaluate(async (address) => {
    const canvas = document.querySelector('canvas')!;
    const { width, height } = canvas;
    const pixelsOf = (image: CanvasImageSource) => {
      const context = new OffscreenCanvas(width, height).getContext('2d')!;
      context.drawImage(image, 0, 0);
      return context.getImageData(0, 0, width, height).data;
    };
    const before = await createImageBitmap(await (await fetch(address)).blob());
    const [one, other] = [pixelsOf(before), pixelsOf(canvas)];
    const isFar = (at: number, from: Uint8ClampedArray, to: Uint8ClampedArray) => {
      const around = [-width - 1, -width, -width + 1, -1, 0, 1, width - 1, width, width + 1];
      const values = around.map((step) => to[at + 4 * step] ?? to[at]!);
      return from[at]! < Math.min(...values) - 25 || from[at]! > Math.max(...values) + 25;
    };
    const others = new Set<number>();
    for (let at = 0; at < one.length; at++) {
      if (one[at] !== other[at] && (isFar(at, one, other) || isFar(at, other, one))) others.add(at >> 2);
    }
    return others.size;
  }, picture);
}
