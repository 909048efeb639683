import { type ChildProcess, spawn } from 'node:child_process';
import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { createInterface } from 'node:readline';
import { fileURLToPath } from 'node:url';
import type { Page } from 'playwright-core';
import type { Report } from './measure.ts';
import { inBrowser, median } from './suite.ts';

const command = fileURLToPath(new URL('../../tests/hub/start.mjs', import.meta.url));
const pages = 10;
const changes = 500;

/** Calls and shared stores of the widget hub, between a real browser and a hub in a process of its own. */
export function benchHub(report: Report): Promise<void> {
  return withHub(async ({ open, openWidget }) => {
    await measureCalls(report, await openWidget('dice'), await open('widget?channel=plain'));
    const widgets: Page[] = [];
    while (widgets.length < pages) widgets.push(await openWidget('dice'));
    report({
      what: `changes of a store that ${pages} pages share`,
      value: await measureChanges(widgets),
      unit: 'a second, seen by all',
      digits: 0,
      atLeast: 100,
    });
  });
}

interface HubPages {
  open: (path: string) => Promise<Page>;
  /** A new widget's page: without a path, one that has only the bridges to the hub. */
  openWidget: (type: string, path?: string) => Promise<Page>;
}

/** `build`: a build whose widgets the hub serves. */
export async function withHub<Result>(work: (hub: HubPages) => Promise<Result>, build = ''): Promise<Result> {
  const folder = mkdtempSync(join(tmpdir(), 'tessaro-bench-'));
  const hub = spawn(process.execPath, [command, folder, '', build], { stdio: ['ignore', 'pipe', 'ignore'] });
  try {
    const address = await addressOf(hub);
    return await inBrowser(async (browser) => {
      const context = await browser.newContext();
      const open = async (path: string) => {
        const page = await context.newPage();
        await page.goto(address + path);
        return page;
      };
      const presenter = await open('');
      await presenter.evaluate('hub.presenter.initialize()');
      const openWidget = async (type: string, path = 'widget') =>
        open(`${path}?channel=${await presenter.evaluate(`hub.presenter.widgets.addOfType('${type}')`)}`);
      return work({ open, openWidget });
    });
  } finally {
    hub.kill();
    rmSync(folder, { recursive: true, force: true });
  }
}

async function measureCalls(report: Report, encrypted: Page, plain: Page): Promise<void> {
  for (const page of [encrypted, plain]) await page.evaluate('hub.client.initialize()');
  // Nothing sends 100 kB in a call, so that has no aim.
  for (const { size, atMost } of [{ size: 1, atMost: 2 }, { size: 10, atMost: 2 }, { size: 100 }]) {
    const ratios: number[] = [];
    // In turn, so that a busy moment of the machine meets both; the first round only warms up.
    for (let round = 0; round < 6; round += 1) {
      const [with_, without] = [await time(encrypted, 1000 * size), await time(plain, 1000 * size)];
      if (round > 0) ratios.push(with_ / without);
    }
    const what = `hub call from a page with ${size} kB, encrypted`;
    report({ what, value: median(ratios), unit: 'times the same bytes sent plainly', atMost });
  }
}

function time(page: Page, letters: number): Promise<number> {
  return page.evaluate(`hub.timeCalls(${letters})`);
}

/** Changes per second of a shared store, until every page has the last one. */
async function measureChanges(widgets: readonly Page[]): Promise<number> {
  await Promise.all(
    widgets.map((page) => page.evaluate("hub.startWidget({ channel: 'bench', persist: false }).then(() => {})")),
  );
  const last = (page: Page) =>
    page.evaluate(`new Promise((resolve) => {
      const stop = hub.widget.store.subscribe(({ numberOfDice }) => {
        if (numberOfDice === ${-changes}) resolve(stop());
      });
    })`);
  const seen = Promise.all(widgets.map(last));
  await Promise.all(widgets.map((page) => page.evaluate('0')));
  const start = performance.now();
  // Changes in the same task are sent as one message, so each has its own.
  await widgets[0]?.evaluate(`(async () => {
    for (let change = 1; change <= ${changes}; change += 1) {
      hub.widget.store.setState({ numberOfDice: -change });
      await null;
    }
  })()`);
  await seen;
  return Math.round((changes * 1000) / (performance.now() - start));
}

function addressOf(hub: ChildProcess): Promise<string> {
  return new Promise((resolve, reject) => {
    hub.once('exit', () => reject(new Error('The hub ended before it printed an address')));
    createInterface(hub.stdout!).on('line', (line) => line.startsWith('http://') && resolve(line));
  });
}
