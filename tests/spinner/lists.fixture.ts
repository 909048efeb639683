import type { Frame, Page } from 'playwright-core';
import { expect } from 'vitest';

/** In a window of the suite, or as a web page. */
type Spinner = Pick<Frame | Page, 'locator' | 'getByRole'>;

export const spinners = (screen: Page) =>
  screen.frames().filter((frame) => frame.url().endsWith('/spinner/spinner.html'));

/** The Spinner that opened last, once that many are open. */
export async function shownSpinner(screen: Page, count: number): Promise<Frame> {
  await expect.poll(() => spinners(screen).length, { timeout: 20_000 }).toBe(count);
  const spinner = spinners(screen).at(-1)!;
  await spinner.locator('#SpinnerListButton').waitFor();
  return spinner;
}

export async function launchSpinner(screen: Page, launcher: Frame): Promise<Frame> {
  // The launcher closes once it has opened something, and its button with it.
  await launcher.locator('#AppSpinner').evaluate((button: HTMLElement) => button.click());
  return shownSpinner(screen, 1);
}

async function openMenu(spinner: Spinner): Promise<void> {
  const button = spinner.locator('#SpinnerListButton');
  if ((await button.getAttribute('aria-expanded')) !== 'true') await button.click();
}

export async function openEditor(spinner: Spinner, name: string): Promise<void> {
  await openMenu(spinner);
  await spinner.getByRole('button', { name: `Edit ${name} list` }).click();
}

export async function rename(spinner: Spinner, name: string, newName: string): Promise<void> {
  await openEditor(spinner, name);
  await spinner.locator('#list-title').fill(newName);
  await spinner.locator('#list-add-save-button').click();
  await spinner.locator('#add-new-list-screen').waitFor({ state: 'detached' });
}

export async function addName(spinner: Spinner, list: string, name: string): Promise<void> {
  await openEditor(spinner, list);
  await spinner.locator('#add-item-button').click();
  await spinner.locator('#new-input').fill(name);
  await spinner.locator('#list-add-save-button').click();
  await spinner.locator('#add-new-list-screen').waitFor({ state: 'detached' });
}

export async function deleteList(spinner: Spinner, name: string): Promise<void> {
  await openEditor(spinner, name);
  await spinner.locator('#delete-list-btn').click();
  await spinner.locator('#yes-btn').click();
  await spinner.locator('#add-new-list-screen').waitFor({ state: 'detached' });
}

/** The list that is on the wheel. */
export async function turnOffRepeating(spinner: Spinner): Promise<void> {
  await spinner.locator('#settings-drawer-icon').click();
  await spinner.locator('#no-repeat').click();
  await spinner.locator('#close-edit-mode').click();
}

export const namesOn = (spinner: Spinner) => spinner.locator('.textPath').allTextContents();

export async function listNames(spinner: Spinner): Promise<string[]> {
  await openMenu(spinner);
  return (await spinner.locator('.spinnerListRow').allTextContents()).sort();
}
