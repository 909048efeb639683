/*
 * Paints part of the desktop: the page of each window on show is photographed, then a helper page
 * stacks the shots on one canvas, lowest level first.
 */
import type { Rectangle, Size } from 'electron';
import { openPage } from './browser.ts';
import { windows } from './windows.ts';

const ranks: Readonly<Record<string, number>> = { floating: 1, 'screen-saver': 2 };

/** A part of the desktop with every visible window on it, as a PNG's data address. */
export async function chromeScreen(part: Rectangle, { width, height }: Size): Promise<string> {
  const shown = [...windows.values()].filter((window) => window.isVisible() && !window.isMinimized());
  // A window without a level ranks 0, and `floating` with relative 3 ranks 1000 * 1 + 3 = 1003.
  const rank = ({ level }: (typeof shown)[number]) => (level ? 1000 * (ranks[level[0]] ?? 0) + level[1] : 0);
  // The sort is stable, so equal ranks keep the order in which the windows were made, and
  // `Promise.all` keeps that order however late a screenshot arrives.
  const layers = await Promise.all(
    shown
      .sort((one, other) => rank(one) - rank(other))
      .map(async (window) => {
        const page = await window.webContents.ready;
        const picture = await page.screenshot({ omitBackground: true });
        return { ...window.getBounds(), address: `data:image/png;base64,${picture.toString('base64')}` };
      }),
  );
  const painter = await openPage('pictures');
  try {
    return await painter.evaluate(
      async ({ part, size, layers }) => {
        const canvas = document.createElement('canvas');
        [canvas.width, canvas.height] = [size.width, size.height];
        const context = canvas.getContext('2d')!;
        context.fillStyle = '#3b6ea5';
        context.fillRect(0, 0, canvas.width, canvas.height);
        // From here on drawing uses desktop units, so the background had to be filled before. A
        // part 1600 wide on a canvas 400 wide gives a factor of 0.25.
        context.scale(size.width / part.width, size.height / part.height);
        for (const { x, y, width, height, address } of layers) {
          const image = new Image();
          image.src = address;
          await image.decode();
          context.drawImage(image, x - part.x, y - part.y, width, height);
        }
        return canvas.toDataURL();
      },
      { part, size: { width, height }, layers },
    );
  } finally {
    await painter.close();
  }
}
