import { rmSync } from 'node:fs';
import { join } from 'node:path';
import type { Browser, BrowserContext, Frame, Page } from 'playwright-core';
import { expect, onTestFinished, test } from 'vitest';
import { CloudStage } from '../cloud.fixture.ts';
import { launchSpinner, listNames, rename } from '../spinner/lists.fixture.ts';
import { frameAt, newUserData } from '../suite.fixture.ts';
import { isDrawn } from '../whiteboard/boards.fixture.ts';
import { copyData, launchComputer } from '../whiteboard/copied-computers.fixture.ts';
import { draw } from '../whiteboard/page.fixture.ts';

let browser: BrowserContext;
const stage = new CloudStage(
  async () => ({ newPage: () => browser.newPage(), close: async () => {} }) as unknown as Browser,
);

interface Tools {
  screen: Page;
  board: Frame;
  spinner: Frame;
}

async function openTools(screen: Page): Promise<Tools> {
  const launcher = await frameAt(screen, 'index.html#/');
  const spinner = await launchSpinner(screen, launcher);
  await launcher.evaluate(() => void window.open('Zenthra'));
  const board = await frameAt(screen, '//whiteboard.');
  await board
    .getByRole('status')
    .getByText(/Empty board|Saved/)
    .waitFor();
  return { screen, board, spinner };
}

async function drawOn({ screen, board }: Tools, y: number): Promise<void> {
  // The Spinner would lie above the line.
  const spinner = screen.locator('section[aria-label="Spinner"]');
  const close = spinner.getByRole('button', { name: 'Close', exact: true });
  await close.evaluate((button: HTMLElement) => button.click());
  await spinner.waitFor({ state: 'detached' });
  const place = (await (await board.frameElement()).boundingBox())!;
  await draw(screen, [place.x + 300, place.y + y], [place.x + 500, place.y + y]);
  await board.getByRole('img', { name: 'In the cloud too' }).waitFor();
}

test('after a backup of the user data is put back, newer boards and lists come from the cloud', async () => {
  const folder = newUserData();
  onTestFinished(() => rmSync(folder, { recursive: true, force: true }));
  const [computer, backup] = [join(folder, 'computer'), join(folder, 'backup')];
  /** Starts the suite. The browser that shows it keeps its data there, too. */
  const workOn = async (work: (tools: Tools) => Promise<void>, start: 'start' | 'startSignedIn' = 'start') => {
    browser = await launchComputer(join(computer, 'browser'));
    const { screen, end } = await stage[start]([], join(computer, 'suite'));
    await work(await openTools(screen));
    await end();
    await browser.close();
  };
  await workOn(async (tools) => {
    await rename(tools.spinner, 'Numbers', 'Class 4b');
    await drawOn(tools, 300);
  }, 'startSignedIn');
  copyData(computer, backup);
  await workOn(async (tools) => {
    await rename(tools.spinner, 'Shapes', 'Class 5a');
    await drawOn(tools, 400);
  });
  copyData(backup, computer);
  await workOn(async ({ board, spinner }) => {
    for (const y of [300, 400]) await expect.poll(() => isDrawn(board, y)).toBe(true);
    expect(await listNames(spinner)).toEqual(expect.arrayContaining(['Class 4b', 'Class 5a']));
    await board.getByRole('button', { name: 'Board', exact: true }).click();
    await board.getByRole('button', { name: 'Open …' }).click();
    const boards = board.getByRole('list', { name: 'Your boards' }).getByRole('listitem');
    await boards.first().waitFor();
    expect(await boards.count()).toBe(1);
  });
}, 240_000);
