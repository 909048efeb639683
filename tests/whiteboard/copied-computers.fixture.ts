import { cpSync, rmSync } from 'node:fs';
import { join } from 'node:path';
import { type BrowserContext, chromium, type Page } from 'playwright-core';
import { expect } from 'vitest';
import { browserArguments, headlessBrowser } from '../../tools/test-browser.ts';
import { bringToCloud, type ComputerStage, chooseInMenu } from './boards.fixture.ts';
import { draw } from './page.fixture.ts';
import { linesOn, spot } from './shared-board.fixture.ts';

/** A computer whose browser keeps its data in a folder. */
interface Computer {
  readonly name: string;
  browser?: BrowserContext | undefined;
  /** The teacher's windows. She works in the first one. */
  pages: Page[];
  isOffline: boolean;
}

export function launchComputer(folder: string): Promise<BrowserContext> {
  return chromium.launchPersistentContext(folder, {
    executablePath: headlessBrowser(),
    args: browserArguments('--disable-quic'),
    viewport: { width: 1500, height: 800 },
  });
}

/** Replaces a computer's data by a copy. */
export function copyData(from: string, to: string): void {
  rmSync(to, { recursive: true, force: true });
  // The browser locks its folder with links that lead nowhere.
  cpSync(from, to, { recursive: true, verbatimSymlinks: true });
}

/** A teacher at two computers, whose data is put back from backups and copied to the other one, at random. */
export class CopiedComputers {
  readonly #stage: ComputerStage;
  readonly #folder: string;
  readonly #random: () => number;
  readonly #computers = ['home', 'school'].map((name): Computer => ({ name, pages: [], isOffline: false }));
  /** The folders with data that can be copied. */
  readonly #copies: string[] = [];
  /** The lines on each board that was said to be in the cloud. */
  readonly #inCloud: (readonly number[])[] = [];
  /** Each action, and the lines on the screen after it. */
  readonly #history: string[] = [];
  #drawn = 0;

  constructor(stage: ComputerStage, folder: string, random: () => number) {
    this.#stage = stage;
    this.#folder = folder;
    this.#random = random;
  }

  async run(steps: number): Promise<void> {
    for (let step = 0; step < steps; step++) {
      const computer = this.#pick(this.#computers);
      const action = this.#pick(this.#actionsOf(computer));
      await action.call(this, computer);
      const lines = computer.browser ? `: ${await linesOn(pageOf(computer))}` : '';
      this.#history.push(`${computer.name} ${action.name}${lines}`);
    }
    for (const computer of this.#computers) if (computer.browser) await this.close(computer);
  }

  /** Returns the lines that the teacher can't find on any board at another computer. */
  async findLost(): Promise<string[]> {
    const computer = await this.#stage.startComputer();
    const page = await this.#stage.openSignedIn(computer);
    let boards: number[][] = [];
    const lost = async () => {
      boards = [await linesOn(page)];
      for (let at = 0, count = 1; at < count; at++) {
        const rows = await this.#list(page);
        count = await rows.count();
        if (count > 0) await rows.nth(at).getByRole('button').first().click();
        else await page.keyboard.press('Escape');
        await page.getByRole('dialog').waitFor({ state: 'detached' });
        boards.push(await linesOn(page));
      }
      const isThere = (lines: readonly number[]) => boards.some((board) => lines.every((one) => board.includes(one)));
      return this.#inCloud.filter((lines) => !isThere(lines)).map(String);
    };
    let missing = await lost();
    // The boards in the cloud may take a moment to appear.
    for (let tries = 0; missing.length > 0 && tries < 5; tries++) missing = await lost();
    await computer.close();
    return missing.length > 0 ? [...missing, `there is ${JSON.stringify(boards)}`, ...this.#history] : [];
  }

  /** Closes the browsers after a failed test. */
  async end(): Promise<void> {
    for (const { browser } of this.#computers) await browser?.close();
  }

  #actionsOf({ browser, pages, isOffline }: Computer): ((computer: Computer) => Promise<void>)[] {
    const { open, copy, draw, startNew, openOther, upload, cut, openWindow, close } = this;
    if (!browser) return [open, copy];
    const rare = [startNew, openOther, cut, ...(pages.length > 1 ? [] : [openWindow])];
    return [...rare, draw, draw, draw, ...(isOffline ? [cut] : [upload, upload, upload]), close, close];
  }

  async open(computer: Computer): Promise<void> {
    computer.browser = await launchComputer(this.#dataOf(computer.name));
    computer.isOffline = false;
    computer.pages = [await this.#stage.openSignedIn(computer.browser)];
  }

  async close(computer: Computer): Promise<void> {
    for (const page of computer.pages) await page.getByText(/^(Empty board|Saved)$/).waitFor();
    await computer.browser!.close();
    computer.browser = undefined;
    const backup = `copy ${this.#copies.length}`;
    copyData(this.#dataOf(computer.name), this.#dataOf(backup));
    this.#copies.push(backup);
  }

  /** Gives a computer earlier data, or that of the other one. */
  async copy({ name }: Computer): Promise<void> {
    // Without any data, the computer is new.
    if (this.#copies.length === 0) return;
    const copy = this.#pick(this.#copies);
    copyData(this.#dataOf(copy), this.#dataOf(name));
    this.#history.push(`${name} gets ${copy}`);
  }

  async draw(computer: Computer): Promise<void> {
    const page = pageOf(computer);
    const place = this.#drawn++;
    const [x, y] = spot(place);
    await draw(page, [x - 10, y], [x + 10, y]);
    // Away from the board.
    await page.mouse.move(750, 2);
    await expect.poll(() => linesOn(page)).toContain(place);
  }

  async startNew(computer: Computer): Promise<void> {
    await chooseInMenu(pageOf(computer), 'New board');
  }

  async openOther(computer: Computer): Promise<void> {
    const page = pageOf(computer);
    const rows = await this.#list(page);
    const count = await rows.count();
    // Without a connection, the boards of the other computer can't be opened.
    if (count > 0 && !computer.isOffline)
      await this.#pick(await rows.all())
        .getByRole('button')
        .first()
        .click();
    else await page.keyboard.press('Escape');
    await page.getByRole('dialog').waitFor({ state: 'detached' });
  }

  async upload(computer: Computer): Promise<void> {
    const page = pageOf(computer);
    if (computer.isOffline || (await linesOn(page)).length === 0) return;
    await bringToCloud(page);
    this.#inCloud.push(await linesOn(page));
  }

  /** Ends the connection, or connects the computer again. */
  async cut(computer: Computer): Promise<void> {
    computer.isOffline = !computer.isOffline;
    await computer.browser!.setOffline(computer.isOffline);
  }

  async openWindow({ pages, browser, isOffline }: Computer): Promise<void> {
    if (isOffline) return;
    pages.push(await this.#stage.openBoard(browser!));
    await pages[0]!.bringToFront();
  }

  async #list(page: Page) {
    await chooseInMenu(page, 'Open …');
    await page.getByRole('dialog').waitFor();
    // The boards of the other computers come a moment later.
    await page.waitForTimeout(500);
    return page.getByRole('list', { name: 'Your boards' }).getByRole('listitem');
  }

  #dataOf(name: string): string {
    return join(this.#folder, name);
  }

  #pick<Value>(values: readonly Value[]): Value {
    return values[Math.floor(this.#random() * values.length)]!;
  }
}

const pageOf = ({ pages }: Computer) => pages[0]!;
