/*
 * Opens the Spotlight's page through the hub at the size of a 4K screen, drags the mouse across
 * it, and reports the mean script time of a frame. The time is the difference between two readings
 * of a running total that the browser keeps.
 */
import { join } from 'node:path';
import type { CDPSession, Page } from 'playwright-core';
import { withHub } from './hub.ts';
import type { Report } from './measure.ts';

const screen = { width: 3840, height: 2160 };
/**
 * The last move goes to 3485, 1495. With more than 223 frames the mouse would leave the screen on
 * the right.
 */
const frames = 200;

/** Measures the script time of a frame in which the Spotlight moves over a 4K screen. */
export function benchSpotlight(report: Report): Promise<void> {
  return withHub(
    async ({ openWidget }) => {
      const page = await openWidget('spotlight', 'widgets/spotlight/index.html');
      await page.setViewportSize(screen);
      // The canvas must have its new width first, or a smaller one would be measured.
      await page.waitForFunction(`document.querySelector('canvas')?.width === ${screen.width}`);
      const value = await measureScript(page);
      report({ what: 'script of a frame in which the Spotlight moves over a 4K screen', value, unit: 'ms', atMost: 4 });
    },
    join(process.cwd(), 'build/prod'),
  );
}

async function measureScript(page: Page): Promise<number> {
  const protocol = await page.context().newCDPSession(page);
  await protocol.send('Performance.enable');
  await page.mouse.move(400, 400);
  await page.mouse.down();
  // The start of the drag comes before the first reading, so it isn't counted.
  await page.mouse.move(500, 500, { steps: 20 });
  const before = await scriptTime(protocol);
  for (let frame = 0; frame < frames; frame++) {
    await page.mouse.move(500 + 15 * frame, 500 + 5 * frame);
    // Without this wait, several moves could fall into one frame.
    await page.evaluate('new Promise(requestAnimationFrame)');
  }
  const spent = (await scriptTime(protocol)) - before;
  await page.mouse.up();
  // From seconds to milliseconds: 0.8 s over 200 frames are 4 ms.
  return (1000 * spent) / frames;
}

/** Seconds since the page was opened. */
async function scriptTime(protocol: CDPSession): Promise<number> {
  const { metrics } = await protocol.send('Performance.getMetrics');
  return metrics.find(({ name }) => name === 'ScriptDuration')!.value;
}
