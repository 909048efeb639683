import type { Frame, Page } from 'playwright-core';
import { expect } from 'vitest';
import { frameAt, whenDrawn } from '../suite.fixture.ts';

export const isOpen = (screen: Page, title: string) =>
  screen.evaluate((label) => document.querySelector(`section[aria-label="${label}"]`) !== null, title);

export async function openBoard(screen: Page, launcher: Frame): Promise<Frame> {
  await launcher.locator('#AppZenthra').click();
  const board = await frameAt(screen, '//whiteboard.');
  await board.locator('.Toolbar').waitFor();
  // The loading page would cover the board.
  await expect.poll(() => screen.frames().some((frame) => frame.url().endsWith('#/ztloading'))).toBe(false);
  await whenDrawn(screen);
  return board;
}

/** Whether anything is drawn: the paper is white. */
export const inkOf = (board: Frame) =>
  board.evaluate(() => {
    const canvas = document.querySelector<HTMLCanvasElement>('#whiteboard-canvas');
    if (!canvas?.width) return false;
    const { data } = canvas.getContext('2d')!.getImageData(0, 0, canvas.width, canvas.height);
    return data.filter((value, index) => index % 4 === 0 && value < 100 && data[index + 3]! > 200).length > 100;
  });

export const openShareMenu = (board: Frame) => board.getByRole('button', { name: 'Share', exact: true }).click();

export async function draw(screen: Page): Promise<void> {
  await screen.mouse.move(400, 300);
  await screen.mouse.down();
  await screen.mouse.move(800, 500, { steps: 8 });
  await screen.mouse.up();
}
