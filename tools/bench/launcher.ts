import type { Frame, Page } from 'playwright-core';
import { launchTool } from './launch-tool.ts';
import type { Report } from './measure.ts';
import { signInBefore } from './sign-in-before.ts';
import { firstPage, inBrowser, median, newFolder, startSuite } from './suite.ts';

const ROUNDS = 9;

/** For how long frames are counted (ms). */
const COUNTED = 1500;

/** Measures how long the bar takes to open after a click in the tray, and Annotate after a click in the bar. */
export async function benchLauncher(report: Report): Promise<void> {
  const userData = newFolder();
  signInBefore(userData, 'ada', 'prod');
  await inBrowser(async (browser) => {
    // There no window waits until the menu has slid away.
    const suite = await startSuite(userData, ['--as=darwin']);
    try {
      const screen = await browser.newPage({ viewport: { width: 1400, height: 800 } });
      await screen.goto(suite.address);
      const launcher = await firstPage(screen);
      await launcher.locator('.UtilityBelt.open').waitFor();
      const idle = await launcher.evaluate<number>(countFrames);
      const drag = await countDragged(screen, launcher);
      report({ what: 'frames while a tool is dragged', value: drag / idle, unit: "of an idle page's", atLeast: 0.9 });
      const bar: number[] = [];
      const annotate: number[] = [];
      for (let round = 0; round < ROUNDS; round += 1) {
        bar.push(await timeBar(screen, launcher));
        annotate.push(await timeAnnotate(screen, launcher));
      }
      const frame = COUNTED / idle;
      report({ what: 'tray click to the open bar', value: median(bar) / frame, unit: 'frames', atMost: 2.5 });
      report({ what: 'click to the first stroke', value: median(annotate) / frame, unit: 'frames', atMost: 5 });
    } finally {
      await suite.stop();
    }
  });
}

async function timeBar(screen: Page, launcher: Frame): Promise<number> {
  // The keyboard follows some milliseconds after the bar has appeared, sooner than a person could press a key.
  await launcher.waitForFunction('document.hasFocus()');
  await screen.keyboard.press('Escape');
  await launcher.locator('.UtilityBelt.open').waitFor({ state: 'detached' });
  await screen.evaluate(noteClicks);
  const shown = launcher.evaluate<number>(whenDrawn('.UtilityBelt.open'));
  await screen.getByRole('button', { name: 'Quilvane Tessaro', exact: true }).last().click();
  return (await shown) - (await screen.evaluate<number>('window.clickedAt'));
}

async function timeAnnotate(screen: Page, launcher: Frame): Promise<number> {
  const layer = screen.frames().find((frame) => frame.url().endsWith('#/annotate'));
  if (!layer) throw new Error('Annotate has not been prepared');
  await layer.waitForSelector('#whiteboard-canvas', { state: 'attached' });
  await launcher.evaluate(noteClicks);
  const drawn = layer.evaluate<number>(whenDrawn('#whiteboard-canvas:not([style*="display: none"])'));
  await launchTool(screen, launcher, 'Annotate');
  const time = (await drawn) - (await launcher.evaluate<number>('window.clickedAt'));
  await layer.locator('#button-close').click();
  await layer.locator('#button-close').waitFor({ state: 'detached' });
  await screen.getByRole('button', { name: 'Quilvane Tessaro', exact: true }).last().click();
  await launcher.locator('.UtilityBelt.open').waitFor();
  return time;
}

async function countDragged(screen: Page, launcher: Frame): Promise<number> {
  const { x, y } = (await launcher.locator('#AppTimer').boundingBox())!;
  await screen.mouse.move(x + 20, y + 20);
  await screen.mouse.down();
  const counted = launcher.evaluate<number>(countFrames);
  const end = Date.now() + 2000;
  // Not as far as the Apps button, whose popup would open if the tool rested there.
  for (let step = 0; Date.now() < end; step += 1) await screen.mouse.move(x + 20 + 150 * Math.sin(step / 8), y + 10);
  const dragged = await counted;
  await screen.keyboard.press('Escape');
  await screen.mouse.up();
  return dragged;
}

const noteClicks = `addEventListener('click', () => {
  window.clickedAt = performance.timeOrigin + performance.now();
}, true)`;

const countFrames = `new Promise((resolve) => {
  const end = performance.now() + ${COUNTED};
  let frames = 0;
  const count = (now) => {
    frames += 1;
    if (now < end) requestAnimationFrame(count);
    else resolve(frames);
  };
  requestAnimationFrame(count);
})`;

/** When a frame with the element has been drawn, by a clock that all pages share. */
const whenDrawn = (selector: string) => `new Promise((resolve) => {
  const look = () => {
    if (!document.querySelector('${selector}')) requestAnimationFrame(look);
    else requestAnimationFrame(() => resolve(performance.timeOrigin + performance.now()));
  };
  look();
})`;
