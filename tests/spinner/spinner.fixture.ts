import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import type { Browser, Frame, Page, Route } from 'playwright-core';
import { build, type PreviewServer, preview } from 'vite';
import { openBrowser } from '../suite.fixture.ts';

/** What the demo's stand-in for the suite puts on its window. */
interface StandIn {
  heard: { type: string }[];
  tellCounts(count: number): void;
  stored(): { spinner?: Record<string, { spinnerList: StoredList[] }> };
}

export interface StoredList {
  id: number;
  list_name: string;
  list_value: { title: string; color: string }[];
  last_modified_date?: number;
  is_deleted?: boolean;
  settings: Record<string, unknown>;
  style: { id: string };
}

/** Spinners in a real browser, each with a window and settings of its own. */
export class Spinners {
  readonly #server: PreviewServer;
  readonly #browser: Browser;
  readonly #folder: string;

  private constructor(server: PreviewServer, browser: Browser, folder: string) {
    this.#server = server;
    this.#browser = browser;
    this.#folder = folder;
  }

  static async start(): Promise<Spinners> {
    const folder = mkdtempSync(join(tmpdir(), 'spinner-'));
    const common = {
      configFile: join(import.meta.dirname, '../../spinner/demo/vite.config.mjs'),
      logLevel: 'error',
    } as const;
    await build({ ...common, build: { outDir: folder, emptyOutDir: true, minify: false } });
    const server = await preview({ ...common, build: { outDir: folder }, preview: { host: '127.0.0.1', port: 0 } });
    return new Spinners(server, await openBrowser(), folder);
  }

  async open({
    lists = [list(1, ['Ada', 'Ben', 'Chloé'])],
    query = '',
    width = 1200,
    height = 800,
    cloud,
  }: Surroundings = {}) {
    const context = await this.#browser.newContext({
      viewport: { width, height },
      permissions: ['clipboard-read', 'clipboard-write'],
    });
    const page = await context.newPage();
    if (cloud) await page.route('**/profile/graphql', cloud);
    else await page.addInitScript(keepSettings, settingsOf(lists));
    await page.goto(new URL(`/demo/${query}`, this.#server.resolvedUrls!.local[0]).href);
    await page.waitForFunction(() =>
      (window as unknown as StandIn).heard.some(
        ({ type }) => type.startsWith('qvn.v1.a') && type !== 'qvn.v1.appLocale',
      ),
    );
    return new OpenSpinner(page, page.frame({ name: 'Spinner' })!);
  }

  async stop(): Promise<void> {
    await this.#browser.close();
    await this.#server.close();
    rmSync(this.#folder, { recursive: true });
  }
}

interface Surroundings {
  /** What the window had when it was last open; without them the cloud says. */
  lists?: StoredList[];
  query?: string;
  width?: number;
  height?: number;
  cloud?: (route: Route) => Promise<void>;
}

export class OpenSpinner {
  readonly page: Page;
  readonly frame: Frame;

  constructor(page: Page, frame: Frame) {
    this.page = page;
    this.frame = frame;
  }

  async press(...keys: string[]): Promise<void> {
    for (const key of keys) await this.page.keyboard.press(key);
  }

  /** The id of the element that the keyboard is on. */
  focused(): Promise<string> {
    return this.frame.evaluate(() => document.activeElement!.id || document.activeElement!.textContent!);
  }

  /** What the host keeps of the lists. */
  async stored(): Promise<StoredList[]> {
    const record = await this.page.evaluate(() => (window as unknown as StandIn).stored());
    return record.spinner![1]!.spinnerList;
  }

  heard(): Promise<string[]> {
    return this.page.evaluate(() => (window as unknown as StandIn).heard.map(({ type }) => type));
  }

  close(): Promise<void> {
    return this.page.context().close();
  }
}

export function list(
  id: number,
  titles: readonly string[],
  settings: object = {},
): StoredList & { last_accessed_date: number } {
  const colors = ['#F0389F', '#F05E0C', '#E19100', '#66A500', '#00A49A', '#429BDF', '#6D61F0', '#9955C6'];
  const quiet = { celebration: { fileName: 'none' }, sound: { fileName: 'none' } };
  return {
    id,
    list_name: `List ${id}`,
    list_value: titles.map((title, at) => ({ title, color: colors[at % colors.length]! })),
    last_accessed_date: 100 - id,
    last_modified_date: id,
    settings: { ...quiet, spinDuration: 0, displaySelection: true, repeatSelection: true, ...settings },
    style: { id: '0' },
  };
}

function settingsOf(spinnerList: readonly StoredList[]): string {
  const addEditSpinner = { selectedSpinnerListId: spinnerList[0]!.id, isEdit: false, lastSelectedId: 0 };
  return JSON.stringify({ spinner: { 1: { editWindow: 'Empty', addEditSpinner, spinnerList } } });
}

function keepSettings(settings: string): void {
  if (!sessionStorage.getItem('engagement')) sessionStorage.setItem('engagement', settings);
}
