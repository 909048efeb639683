/*
 * Drives the built suite from outside, as a user would, and photographs the result. The suite runs
 * as a child process with a temporary folder as its home, while a separate browser opens the
 * address it reports. The steps share `screen`, the page, and `launcher`, the frame that signIn
 * returns; openBoard, openTimer and openLauncher all need it, so signing in comes first.
 */
import { spawn } from 'node:child_process';
import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { chromium } from 'playwright-core';
import { runnerImport } from 'vite';
import { build } from './build.mjs';
import { waterCycle } from './lesson-board.mjs';
import { findBrowser, project } from './setup.mjs';

/** `node tools/lesson-picture.mjs` starts the suite, opens a lesson in it, and takes the picture for the README. */
const folder = mkdtempSync(join(tmpdir(), 'tessaro-lesson-'));
const program = join(await build(), 'main/index.js');
/**
 * The fourth stdio entry opens the channel that carries the suite's first message and is closed at
 * the end. HOME and USERPROFILE are both set, since systems differ in which one names the home
 * folder.
 */
const suite = spawn(process.execPath, [program, '--headless', '--as=win32', `--user-data=${folder}`], {
  env: { ...process.env, HOME: folder, USERPROFILE: folder },
  stdio: ['ignore', 'ignore', 'inherit', 'ipc'],
});
/**
 * The address to open is the last word of `say`, split at spaces.
 */
const { say } = await new Promise((resolve) => suite.once('message', resolve));
const browser = await chromium.launch({ executablePath: findBrowser() });
const screen = await browser.newPage({ viewport: { width: 1600, height: 900 } });
await screen.goto(say.split(' ').at(-1));

const launcher = await signIn();
await openBoard();
await openTimer();
await openLauncher();
// Until part of the time is over.
await screen.waitForTimeout(30_000);
await screen.screenshot({ path: join(project, 'tools/lesson.png') });

await browser.close();
/**
 * Listening starts before the disconnect, so the exit cannot be missed. The folder goes only after
 * it, when the process can no longer write there.
 */
const ended = new Promise((resolve) => suite.once('exit', resolve));
suite.disconnect();
await ended;
rmSync(folder, { recursive: true, force: true });

async function signIn() {
  await (await frameAt(/#\/signin$/)).getByRole('button', { name: 'Sign in' }).click();
  await (await frameAt(/oauth2\/authorize/)).getByRole('button').first().click();
  const menu = await frameAt(/index\.html#\/$/);
  await menu.locator('.MenuContainer.interactive').waitFor();
  return menu;
}

async function openBoard() {
  // Vite runs the TypeScript module here, so the lesson is written by the project's own code.
  const { module } = await runnerImport(join(project, 'platform/engine/file/project-file.ts'), { configFile: false });
  const file = await module.writeProjectFile({ records: waterCycle() });
  await launcher.locator('#AppZenthra').click();
  const board = await frameAt(/\/\/whiteboard\./);
  await board.locator('.Toolbar').waitFor();
  // The board's frame can be there while another still shows the loading address.
  while (screen.frames().some((frame) => frame.url().endsWith('#/ztloading'))) await screen.waitForTimeout(100);
  // A tool without settings, which would lie over the board.
  await board.getByRole('button', { name: 'Move' }).click();
  await board.getByRole('button', { name: 'Board', exact: true }).click();
  await board.getByRole('button', { name: 'Open …', exact: true }).click();
  // The wait must begin before the click, or the event could pass unheard.
  const [chooser] = await Promise.all([
    screen.waitForEvent('filechooser'),
    board.getByRole('button', { name: 'Open a file …' }).click(),
  ]);
  const buffer = Buffer.from(await file.arrayBuffer());
  await chooser.setFiles({ name: 'The water cycle.zenthra', mimeType: '', buffer });
  await board.getByText('Saved').waitFor();
  // Closer, so that the land and the sea reach the edges of the screen.
  await screen.mouse.move(750, 110);
  // Control stays down through all six wheel steps and must be released, or later clicks would
  // carry it.
  await screen.keyboard.down('Control');
  for (let step = 0; step < 6; step += 1) await screen.mouse.wheel(0, -100);
  await screen.keyboard.up('Control');
}

async function openTimer() {
  await openLauncher();
  await launcher.locator('#AppTimer').click();
  const timer = await frameAt(/timer\.html/);
  // Runs for 5, 4 and 3, so it clicks three times.
  for (let minute = 5; minute > 2; minute -= 1) await timer.locator('#mins_downarrow').click();
  await timer.locator('#play-icon-button').click();
  const title = screen.locator('section[aria-label="Timer"]').getByText('Timer').first();
  await title.hover();
  await screen.mouse.down();
  await screen.mouse.move(1290, 130, { steps: 5 });
  await screen.mouse.up();
}

async function openLauncher() {
  await screen.getByRole('button', { name: 'Quilvane Tessaro', exact: true }).last().click();
  await launcher.locator('.UtilityBelt.open').waitFor();
}

/**
 * Looks again every 100 ms, without a time limit, until a frame's address matches.
 */
async function frameAt(address) {
  for (;;) {
    const frame = screen.frames().find((one) => address.test(one.url()));
    if (frame) return frame;
    await screen.waitForTimeout(100);
  }
}
