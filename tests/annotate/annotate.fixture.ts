import type { Frame, Page } from 'playwright-core';
import { expect } from 'vitest';
import { frameAt, whenDrawn } from '../suite.fixture.ts';

export async function openAnnotate(screen: Page, launcher: Frame): Promise<Frame> {
  const isMenuOpen = () => launcher.locator('.MenuContainer.interactive').count();
  if (!(await isMenuOpen())) {
    await screen.getByRole('button', { name: 'Quilvane Tessaro', exact: true }).last().click();
  }
  await launcher.locator('#AppAnnotate').click();
  const page = await frameAt(screen, 'index.html#/annotate');
  await page.locator('#button-pen').waitFor();
  await expect.poll(() => isShown(page)).toBe(true);
  await whenDrawn(screen);
  return page;
}

/** Whether the window of a page is to be seen. */
export async function isShown(page: Frame): Promise<boolean> {
  const frame = await page.frameElement();
  return frame.evaluate((element) => (element as Element).closest('section')?.ariaHidden === 'false');
}

export async function draw(screen: Page, y = 200): Promise<void> {
  await screen.mouse.move(300, y);
  await screen.mouse.down();
  await screen.mouse.move(900, y + 50, { steps: 8 });
  await screen.mouse.up();
}

export const canUndo = async (page: Frame) =>
  (await page.locator('#button-undo').getAttribute('aria-disabled')) === 'false';

/** Presses a button of the system's dialog for saving a file, which lies over the window of Annotate. */
export async function answerSaveDialog(screen: Page, button: 'Save' | 'Cancel'): Promise<void> {
  const choice = screen.getByRole('dialog').getByRole('button', { name: button });
  await choice.waitFor();
  await whenDrawn(screen);
  await choice.click();
}
