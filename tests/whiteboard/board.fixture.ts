import { join } from 'node:path';
import type { Browser, Page } from 'playwright-core';
import { type PreviewServer, preview } from 'vite';
import { test as base } from 'vitest';
import type { WhiteboardSDK } from '#whiteboard';
import { Hands } from '../gestures/input.fixture.ts';
import { openBrowser } from '../suite.fixture.ts';

declare global {
  interface Window {
    whiteboard: WhiteboardSDK;
  }
}

export interface Color {
  red: number;
  green: number;
  blue: number;
  alpha: number;
}

/** The drawing page of the development build, with mouse, pen and fingers. */
export class Board extends Hands {
  static async open(browser: Browser, address: string, prepare?: (page: Page) => Promise<void>): Promise<Board> {
    const context = await browser.newContext({ viewport: { width: 1200, height: 800 }, hasTouch: true });
    const page = await context.newPage();
    await prepare?.(page);
    await page.goto(address);
    await page.getByRole('toolbar').waitFor();
    return new Board(page, await context.newCDPSession(page));
  }

  /** Presses a button of the toolbar. */
  async choose(...names: readonly string[]): Promise<void> {
    for (const name of names) await this.page.getByRole('toolbar').getByLabel(name, { exact: true }).click();
  }

  /** The colour of the canvas at a place, once all strokes have been painted. */
  async colorAt([x, y]: readonly [number, number]): Promise<Color> {
    return this.page.evaluate(
      ([x, y]) =>
        new Promise<Color>((resolve) =>
          requestAnimationFrame(() => resolve(window.whiteboard.renderer.colorAt({ x, y })!)),
        ),
      [x, y] as const,
    );
  }

  async isInked(place: readonly [number, number]): Promise<boolean> {
    return (await this.colorAt(place)).alpha > 0;
  }

  async close(): Promise<void> {
    await this.page.context().close();
  }
}

export interface Room {
  open(query?: string, prepare?: (page: Page) => Promise<void>): Promise<Board>;
  close(): Promise<void>;
}

/** The browser starts with some more flags. */
export async function openRoom(...flags: readonly string[]): Promise<Room> {
  const root = join(import.meta.dirname, '../..');
  const server: PreviewServer = await preview({
    configFile: false,
    root,
    build: { outDir: 'build/dev/whiteboard-demo' },
    preview: { port: 0, host: '127.0.0.1' },
  });
  const browser = await openBrowser(...flags);
  const address = server.resolvedUrls!.local[0]!;
  return {
    open: (query = '', prepare) => Board.open(browser, address + query, prepare),
    close: async () => {
      await browser.close();
      await server.close();
    },
  };
}

/** A test that gets a board of its own. */
export const test = base.extend<{ room: Room; board: Board }>({
  room: [
    // biome-ignore lint/correctness/noEmptyPattern: what a fixture needs is read from its first parameter
    async ({}, provide) => {
      const room = await openRoom();
      await provide(room);
      await room.close();
    },
    { scope: 'file' },
  ],
  board: async ({ room }, provide) => {
    const board = await room.open();
    await provide(board);
    await board.close();
  },
});

/** The places of a straight stroke, as a pointer would report them. */
export function line(from: readonly [number, number], to: readonly [number, number], steps = 12): [number, number][] {
  return Array.from({ length: steps + 1 }, (_, step) => [
    from[0] + ((to[0] - from[0]) * step) / steps,
    from[1] + ((to[1] - from[1]) * step) / steps,
  ]);
}
