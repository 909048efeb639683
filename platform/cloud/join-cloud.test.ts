import { type ChildProcess, spawn } from 'node:child_process';
import { once } from 'node:events';
import { mkdtempSync, rmSync } from 'node:fs';
import { createServer } from 'node:net';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { fileURLToPath, pathToFileURL } from 'node:url';
import { build } from 'vite';
import { afterEach, beforeAll, beforeEach, expect, test, vi } from 'vitest';
import { resolveLocalhostNames } from './index.ts';

/** The built cloud, run by several processes as by copies of the suite. */
const built = mkdtempSync(join(tmpdir(), 'tessaro-built-cloud-'));
let folder: string;
let copies: ChildProcess[];

beforeAll(async () => {
  resolveLocalhostNames();
  await build({
    configFile: false,
    logLevel: 'error',
    root: fileURLToPath(new URL('../..', import.meta.url)),
    ssr: { noExternal: true },
    build: {
      ssr: 'platform/cloud/index.ts',
      outDir: built,
      emptyOutDir: true,
      rollupOptions: { output: { entryFileNames: 'index.mjs' } },
    },
  });
  return () => rmSync(built, { recursive: true });
});

beforeEach(() => {
  folder = mkdtempSync(join(tmpdir(), 'tessaro-cloud-'));
  copies = [];
});

afterEach(() => {
  for (const copy of copies) copy.kill('SIGKILL');
  rmSync(folder, { recursive: true });
});

test('several copies of the suite share one cloud, which runs until the last copy ends', async () => {
  const started = await Promise.all([startCopy(), startCopy(), startCopy()]);
  const [address] = started.map((copy) => copy.address);
  expect(started.every((copy) => copy.address === address)).toBe(true);
  const session = await register(address!, 'nora@school.example');

  // This kills the copy that runs the cloud sooner or later.
  for (const { copy } of started.slice(0, 2)) {
    copy.kill('SIGKILL');
    await vi.waitFor(async () => expect(await dashboard(address!, session)).toContain('Hello, Nora'), 5000);
  }
  const last = started[2]!.copy;
  last.stdin!.end();
  await once(last, 'exit');
  expect(last.exitCode).toBe(0);
  await expect(fetch(address!)).rejects.toThrow('fetch failed');

  expect((await startCopy()).address).toBe(address);
  expect(await dashboard(address!, session)).toContain('Hello, Nora');
}, 30_000);

test('if another program imitates the cloud on its port, the cloud starts on another port', async () => {
  const { address, copy } = await startCopy();
  const told = new AbortController();
  const { headers } = await fetch(`${address}/presence`, {
    headers: { 'quilvane-challenge': 'guess' },
    signal: told.signal,
  });
  const lines = [...headers]
    .filter(([name]) => name.startsWith('quilvane'))
    .map(([name, value]) => `${name}: ${value}`);
  told.abort();
  expect(lines).toHaveLength(1);
  copy.kill('SIGKILL');
  await once(copy, 'exit');
  const stranger = createServer((socket) => {
    socket.on('error', () => {}).write(['HTTP/1.1 200 OK', ...lines, 'Content-Length: 9', '', ''].join('\r\n'));
  });
  stranger.listen(Number(new URL(address).port), '127.0.0.1');
  await once(stranger, 'listening');
  const next = await startCopy();
  stranger.close();
  expect(next.address).not.toBe(address);
  expect((await fetch(next.address)).status).toBe(200);
}, 30_000);

/** Starts a copy, which runs until its standard input is closed. */
async function startCopy(): Promise<{ copy: ChildProcess; address: string }> {
  const program = `
    import { joinCloud } from ${JSON.stringify(pathToFileURL(join(built, 'index.mjs')).href)};
    const { address, leave } = await joinCloud({ folder: ${JSON.stringify(folder)} });
    console.log(address);
    process.stdin.on('end', leave).resume();`;
  const copy = spawn(process.execPath, ['--input-type=module', '--eval', program], {
    stdio: ['pipe', 'pipe', 'inherit'],
  });
  copies.push(copy);
  const [line] = await once(copy.stdout!, 'data');
  return { copy, address: String(line).trim() };
}

/** Creates an account in a browser. Returns the browser's cookies. */
async function register(address: string, email: string): Promise<string> {
  const form = address.replace('cloud.', 'identity.ohdev.cloud.').concat('/oidc/register');
  const proof = /name="proof" value="([^"]+)"/.exec(await (await fetch(form)).text())?.[1] ?? '';
  const body = new URLSearchParams({ proof, email, 'first-name': 'Nora', region: 'us-east-2' });
  const answer = await fetch(form, { method: 'POST', body, redirect: 'manual' });
  return answer.headers
    .getSetCookie()
    .map((cookie) => cookie.split(';')[0])
    .join('; ');
}

async function dashboard(address: string, cookie: string): Promise<string> {
  return (await fetch(address.replace('cloud.', 'one.ohdev.cloud.'), { headers: { cookie } })).text();
}
