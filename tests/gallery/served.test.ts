/*
 * Asks a running suite for the gallery page twice from one browser context: the answer is 403
 * before the suite has been opened there and 200 afterwards.
 */
import { expect, test } from 'vitest';
import { frameAt, openBrowser, RunningSuite } from '../suite.fixture.ts';

test('the running suite shows the gallery only to its own browser', async () => {
  const [suite, browser] = await Promise.all([RunningSuite.start(), openBrowser()]);
  try {
    const { port } = new URL(suite.address);
    const address = `http://pages.tessaro.localhost:${port}/.root-1/index.html`;
    const context = await browser.newContext();
    const page = await context.newPage();
    expect((await page.goto(address))?.status()).toBe(403);
    const screen = await context.newPage();
    await screen.goto(suite.address);
    // The second request must wait for this frame, since opening the suite is the only thing that
    // changes between the two answers.
    await frameAt(screen, 'pages.tessaro.localhost');
    expect((await page.goto(address))?.status()).toBe(200);
    await page.getByRole('heading', { name: 'Component gallery' }).waitFor();
  } finally {
    await browser.close();
    await suite.stop();
  }
});
