/*
 * Measures a call over the bridge and the start of the program, each as a ratio to a bare
 * counterpart, and holds what other benches share: starting the suite or a browser, temporary
 * folders and the median. A program runs as a child process that tells its address over the IPC
 * channel; a bench then opens that address in a browser. Whoever starts a program must also stop
 * it, since the child process otherwise goes on running.
 */
import { type ChildProcess, spawn } from 'node:child_process';
import { mkdtempSync, rmSync } from 'node:fs';
import { createServer } from 'node:http';
import type { AddressInfo } from 'node:net';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import type { Browser, Frame, Page } from 'playwright-core';
import { WebSocketServer } from 'ws';
import { launchWholeBrowser } from '../test-browser.ts';
import type { Report } from './measure.ts';

const program = join(process.cwd(), 'build/prod/main/index.js');

/** Measures a call over the bridge, against a WebSocket that sends the same text back. */
export async function benchDeskhostCall(report: Report): Promise<void> {
  const echo = await startEcho();
  const ratio = await inBrowser(async (browser) => {
    const suite = await startSuite();
    try {
      const bare = await browser.newPage();
      await bare.goto(echo.address);
      const screen = await browser.newPage();
      await screen.goto(suite.address);
      const page = await firstPage(screen);
      await page.waitForFunction('window.deskhost');
      // The socket is opened once, before the rounds, so that `callEcho` times only the messages.
      await bare.evaluate(openEcho);
      const ratios: number[] = [];
      // In turns, so that a busy moment of the machine weighs on both.
      for (let round = 0; round < 15; round += 1) {
        const ours = await page.evaluate<number>(callBridge);
        // 42 ms for our 300 calls against 30 ms for the echo give 1.4, the most that is allowed.
        ratios.push(ours / (await bare.evaluate<number>(callEcho)));
      }
      return median(ratios);
    } finally {
      await suite.stop();
    }
  });
  echo.close();
  report({ what: 'deskhost call', value: ratio, unit: 'times a bare echo', atMost: 1.4 });
}

const openEcho = `new Promise((resolve) => {
  window.socket = new WebSocket(location.href.replace('http', 'ws'));
  socket.onopen = () => resolve();
})`;

/** 300 questions, each asked when the one before is answered: milliseconds. */
const callEcho = `(async () => {
  const question = JSON.stringify({ type: 'call', call: 100, channel: 'get-process-platform', args: [] });
  const start = performance.now();
  for (let call = 0; call < 300; call += 1) {
    await new Promise((resolve) => { socket.onmessage = resolve; socket.send(question); });
  }
  return performance.now() - start;
})()`;

/**
 * As many calls as in `callEcho`, also one after the other; the ratio only holds while both counts
 * are equal.
 */
const callBridge = `(async () => {
  const start = performance.now();
  for (let call = 0; call < 300; call += 1) await deskhost.getProcessPlatform();
  return performance.now() - start;
})()`;

/**
 * From the start of the program to the first page that can be used, against the same desktop with an empty page in its
 * window: what remains is the suite's own part.
 */
export async function benchStart(report: Report): Promise<void> {
  const ratio = await inBrowser(async (browser) => {
    const ratios: number[] = [];
    for (let round = 0; round < 9; round += 1) {
      // Each start gets a new user-data folder, so none gains from what an earlier one has stored.
      const suite = await timeStart(browser, () => startSuite());
      ratios.push(suite / (await timeStart(browser, startEmptySuite)));
    }
    return median(ratios);
  });
  report({
    what: 'start to the first page',
    value: ratio,
    unit: 'times an empty page served the same way',
    atMost: 1.6,
  });
}

/**
 * The tab is opened before the clock starts, and closing and stopping come after it ends. `goto`
 * returns as soon as the answer arrives; the end is the first element within `#root`, even if it
 * isn't visible yet.
 */
async function timeStart(browser: Browser, start: () => Promise<Program>): Promise<number> {
  const screen = await browser.newPage();
  const begin = performance.now();
  const running = await start();
  await screen.goto(running.address, { waitUntil: 'commit' });
  await (await firstPage(screen)).waitForSelector('#root > *', { state: 'attached' });
  const time = performance.now() - begin;
  await screen.close();
  await running.stop();
  return time;
}

interface Program {
  address: string;
  /**
   * Settles when the process has ended, not when it has been asked to.
   */
  stop(): Promise<void>;
}

/**
 * The folder is deleted at the stop, even one that the caller passed in. To start twice with the
 * same data, copy it first.
 */
export async function startSuite(userData = newFolder(), args: readonly string[] = []): Promise<Program> {
  const suite = await startProgram([program, '--headless', `--user-data=${userData}`, ...args]);
  return {
    ...suite,
    async stop() {
      // The process must have ended, since it could still write into the folder.
      await suite.stop();
      rmSync(userData, { recursive: true, force: true });
    },
  };
}

export function newFolder(): string {
  return mkdtempSync(join(tmpdir(), 'tessaro-bench-'));
}

function startEmptySuite(): Promise<Program> {
  return startProgram([join(import.meta.dirname, 'empty-suite.js')]);
}

async function startProgram(args: readonly string[]): Promise<Program> {
  const child: ChildProcess = spawn(process.execPath, args, { stdio: ['ignore', 'ignore', 'pipe', 'ipc'] });
  // The log appears there too, and only matters when the program fails.
  let log = '';
  // The pipe must be read even if nobody needs the text, or the child could block once it is full.
  // The last 4000 characters are kept for the error.
  child.stderr?.on('data', (text) => {
    log = (log + text).slice(-4000);
  });
  // Listens from the beginning, so that `stop()` also settles if the process has ended by itself
  // before.
  const ended = new Promise<void>((resolve) => child.once('exit', () => resolve()));
  const address = await new Promise<string>((resolve, reject) => {
    // The address is the last word of the first message. Once it has come, the rejection at the
    // exit has no effect.
    child.once('message', ({ say }: { say: string }) => resolve(say.split(' ').at(-1) ?? ''));
    child.once('exit', (code) => reject(new Error(`The program ended with ${code} before it was ready:\n${log}`)));
  });
  return {
    address,
    stop() {
      child.kill('SIGTERM');
      return ended;
    },
  };
}

async function startEcho(): Promise<{ address: string; close(): void }> {
  const server = createServer((_, response) => response.end('<!doctype html>'));
  // Without compression, the echo costs little beyond the transport. `String` turns the received
  // bytes into text, so that the answer goes back as a text message.
  new WebSocketServer({ server, perMessageDeflate: false }).on('connection', (socket) =>
    socket.on('message', (data) => socket.send(String(data))),
  );
  await new Promise<void>((resolve) => server.listen(0, '127.0.0.1', resolve));
  return { address: `http://127.0.0.1:${(server.address() as AddressInfo).port}`, close: () => server.close() };
}

export async function inBrowser<Result>(work: (browser: Browser) => Promise<Result>): Promise<Result> {
  const browser = await launchWholeBrowser();
  try {
    return await work(browser);
  } finally {
    await browser.close();
  }
}

/** The suite's first page among the frames of the screen. */
export async function firstPage(screen: Page): Promise<Frame> {
  const isFirst = (frame: Frame) => frame.url().includes('//pages.');
  // The frame may be there already or come later. Nothing is awaited between the search and the
  // listening, so no navigation is missed in between.
  return screen.frames().find(isFirst) ?? (await screen.waitForEvent('framenavigated', isFirst));
}

export function median(values: readonly number[]): number {
  // Sorts a copy, so the caller's order stays. Nine values give the one at index 4, an even number
  // the upper of the middle two, and none NaN.
  return [...values].sort((one, other) => one - other)[Math.floor(values.length / 2)] ?? Number.NaN;
}
