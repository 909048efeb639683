import { readFileSync } from 'node:fs';
import { mkdtemp, readFile, rm } from 'node:fs/promises';
import { createServer } from 'node:http';
import type { AddressInfo } from 'node:net';
import { tmpdir } from 'node:os';
import { extname, join } from 'node:path';
import { type Browser, chromium, type Frame, type Page } from 'playwright-core';
import { build } from 'vite';
import { type WebSocket, WebSocketServer } from 'ws';
import type { Platform, WindowTraits } from '#platform/shell';
import {
  assetNames,
  type DrawnDesktop,
  type DrawnWindow,
  decode,
  encode,
  type FromPage,
  type FromScreen,
  scriptNames,
  socketPaths,
  type ToPage,
  type ToScreen,
  type ViewName,
  workAreaOf,
} from '#platform/shell/wire';

const traits: WindowTraits = {
  title: 'Window',
  icon: undefined,
  opacity: 1,
  shadow: true,
  resizable: true,
  movable: true,
  minimizable: true,
  maximizable: true,
  fullScreenable: true,
  closable: true,
  focusable: true,
  skipTaskbar: false,
  clicks: 'taken',
  level: { name: 'normal', relative: 0 },
  visibleOnAllWorkspaces: false,
  visibleOnFullScreen: false,
  aspectRatio: 0,
  minimumSize: undefined,
  maximumSize: undefined,
  backgroundColor: '#ffffff',
};

/** A page's bridge as small as can be: the host itself, under a name. */
const bridge = `var ${scriptNames.bridge} = { installBridge: (host) => host.expose('bridge', {
  args: host.args, call: host.call, listen: host.listen, send: host.send, log: host.log }) };`;

export type NewWindow = Partial<Omit<DrawnWindow, 'traits' | 'views'>> & {
  id: number;
  traits?: Partial<WindowTraits>;
  /** The app's host name and the page's path. */
  page?: [app: string, path: string];
  keys?: ViewName['keys'];
};

/** The screen in a real browser, before a main process that does just what the messages say. */
export class ScreenFixture {
  readonly heard: FromScreen[] = [];
  readonly heardFromPage = new Map<number, FromPage[]>();
  readonly windows = new Map<number, DrawnWindow>();
  readonly pageSockets = new Map<number, WebSocket>();
  /** What answers the pages' calls. */
  answer: (channel: string, args: readonly unknown[]) => unknown = (_channel, args) => args[0];
  page!: Page;
  port = 0;
  desktop: DrawnDesktop;
  #order: number[] = [];
  #socket: WebSocket | undefined;
  #browser!: Browser;
  #folder = '';
  readonly #pages: Record<string, string>;
  readonly #server = createServer((request, response) =>
    this.#serve(request.headers.host ?? '', request.url ?? '/', response),
  );
  readonly #sockets = new WebSocketServer({ server: this.#server });

  private constructor(platform: Platform, pages: Record<string, string>, displays: readonly [number, number][]) {
    this.#pages = pages;
    let x = 0;
    this.desktop = {
      platform,
      displays: displays.map(([width, height], index) => {
        const bounds = { x, y: 0, width, height };
        x += width;
        return {
          id: index + 1,
          label: `Display ${index + 1}`,
          bounds,
          workArea: workAreaOf(platform, bounds, index === 0),
          scaleFactor: 1,
        };
      }),
      primaryDisplay: 1,
      dark: false,
      locked: false,
      trays: [],
      applicationName: 'Quilvane Tessaro',
      dockVisible: true,
      applicationHidden: false,
    };
  }

  /** Pages by their host name's first part and path, for example "pages/". */
  static async open(
    pages: Record<string, string>,
    {
      platform = 'win32' as Platform,
      displays = [[1280, 720]] as [number, number][],
      size = { width: 1280, height: 720 },
    } = {},
  ): Promise<ScreenFixture> {
    const fixture = new ScreenFixture(platform, pages, displays);
    fixture.#folder = await mkdtemp(join(tmpdir(), 'tessaro-screen-'));
    await buildScreen(fixture.#folder);
    fixture.#sockets.on('connection', (socket, request) => fixture.#connected(socket, request.url ?? ''));
    await new Promise<void>((resolve) => fixture.#server.listen(0, '127.0.0.1', resolve));
    fixture.port = (fixture.#server.address() as AddressInfo).port;
    fixture.#browser = await chromium.launch({
      executablePath: '/usr/bin/chromium',
      args: [
        '--no-first-run',
        '--disable-background-networking',
        '--disable-component-update',
        '--disable-sync',
        '--disable-quic',
      ],
    });
    fixture.page = await fixture.#browser.newPage({ viewport: size });
    await fixture.page.goto(`http://tessaro.localhost:${fixture.port}/`);
    return fixture;
  }

  async end(): Promise<void> {
    await this.#browser.close();
    for (const socket of this.#sockets.clients) socket.terminate();
    this.#server.close();
    await rm(this.#folder, { recursive: true, force: true });
  }

  tell(message: ToScreen): void {
    this.#socket?.send(encode(message));
  }

  tellPage(view: number, message: ToPage): void {
    this.pageSockets.get(view)?.send(encode(message));
  }

  /** A new window on top, or a change of one. Its page's view has the same number. */
  show({ id, traits: changed, page, keys = [], ...rest }: NewWindow): void {
    const before = this.windows.get(id);
    const view: ViewName = {
      tessaro: 'view',
      id,
      ticket: String(id),
      platform: this.desktop.platform,
      processId: 1000 + id,
      args: ['tessaro', '--load=1'],
      keys,
      bridge: true,
    };
    const window: DrawnWindow = {
      id,
      bounds: { x: 100, y: 80, width: 420, height: 300 },
      frame: true,
      transparent: false,
      visible: true,
      minimized: false,
      maximized: false,
      fullScreen: false,
      focused: false,
      flashing: false,
      modal: false,
      blocked: false,
      owner: 'suite',
      views: page
        ? [
            {
              id,
              src: `http://${page[0]}.tessaro.localhost:${this.port}/${page[1]}`,
              load: 1,
              name: JSON.stringify(view),
              visible: true,
              transparent: rest.transparent ?? false,
            },
          ]
        : [],
      ...before,
      ...rest,
      traits: { ...traits, ...before?.traits, ...changed },
    };
    this.windows.set(id, window);
    this.tell({ type: 'window', window });
    if (!before) this.order([...this.#order, id]);
  }

  /** Loads the window's page again, as a new view name shows. */
  load(id: number): void {
    const window = this.windows.get(id)!;
    const views = window.views.map((view) => ({
      ...view,
      load: view.load + 1,
      name: view.name.replace(/--load=\d+/, `--load=${view.load + 1}`),
    }));
    this.heardFromPage.delete(id);
    this.windows.set(id, { ...window, views });
    this.show({ id });
  }

  close(id: number): void {
    this.windows.delete(id);
    this.heardFromPage.delete(id);
    this.order(this.#order.filter((other) => other !== id));
    this.tell({ type: 'window-gone', id });
  }

  change(desktop: Partial<DrawnDesktop>): void {
    this.desktop = { ...this.desktop, ...desktop };
    this.tell({ type: 'desktop', desktop: this.desktop });
  }

  /** Until what was sent has been drawn and answered. */
  async settle(): Promise<void> {
    await this.page.waitForTimeout(50);
  }

  async pull(from: [number, number], to: [number, number]): Promise<void> {
    await this.page.mouse.move(...from);
    await this.page.mouse.down();
    await this.page.mouse.move(...to, { steps: 5 });
    await this.page.mouse.up();
    await this.settle();
  }

  order(ids: number[]): void {
    this.#order = ids;
    this.tell({ type: 'order', ids });
  }

  focus(id: number): void {
    for (const window of this.windows.values()) {
      if (window.focused !== (window.id === id)) this.show({ id: window.id, focused: window.id === id });
    }
    this.order([...this.#order.filter((other) => other !== id), id]);
    this.tell({ type: 'focus-view', window: id, view: id });
  }

  /** The page in a view's frame, once its document has loaded. */
  async frame(view: number): Promise<Frame> {
    const loaded = () => this.heardFromPage.get(view)?.some(({ type }) => type === 'loaded');
    while (!loaded()) await this.page.waitForTimeout(10);
    const handle = await this.page.$(`iframe[name*='"id":${view},']`);
    const frame = await handle?.contentFrame();
    if (!frame) throw new Error(`No frame shows the view ${view}`);
    return frame;
  }

  #connected(socket: WebSocket, url: string): void {
    if (url === socketPaths.screen) {
      this.#socket = socket;
      socket.on('message', (data) => this.#hear(decode(String(data))));
      return;
    }
    const view = Number(new URL(url, 'http://localhost').searchParams.get('ticket'));
    const heard: FromPage[] = [];
    this.heardFromPage.set(view, heard);
    this.pageSockets.set(view, socket);
    socket.on('message', (data) => {
      const message = decode<FromPage>(String(data));
      heard.push(message);
      if (message.type === 'press') this.focus(view);
      if (message.type === 'call') {
        this.#answer(view, message);
      }
    });
  }

  #answer(view: number, { call, channel, args }: Extract<FromPage, { type: 'call' }>): void {
    try {
      this.tellPage(view, { type: 'answer', call, value: this.answer(channel, args) });
    } catch (error) {
      const { name, message } = error as Error;
      this.tellPage(view, { type: 'refusal', call, name, message });
    }
  }

  #hear(message: FromScreen): void {
    this.heard.push(message);
    if (message.type === 'hello') {
      this.tell({ type: 'desktop', desktop: this.desktop });
      for (const window of this.windows.values()) this.tell({ type: 'window', window });
      this.order(this.#order);
    }
    if (message.type === 'move' || message.type === 'resize') this.show({ id: message.id, bounds: message.bounds });
    if (message.type === 'press-window') this.focus(message.id);
  }

  async #serve(host: string, url: string, response: import('node:http').ServerResponse): Promise<void> {
    const app = host.split('.')[0] ?? '';
    const isolation = {
      'Origin-Agent-Cluster': '?1',
      'Cross-Origin-Opener-Policy': 'same-origin',
      'Cross-Origin-Embedder-Policy': 'require-corp',
      'Cross-Origin-Resource-Policy': 'cross-origin',
    };
    const path = new URL(url, 'http://localhost').pathname;
    if (app === 'tessaro') {
      const file = join(this.#folder, assetNames.screen, path === '/' ? 'index.html' : path);
      const type =
        { '.html': 'text/html', '.js': 'text/javascript', '.css': 'text/css' }[extname(file)] ?? 'text/plain';
      response.writeHead(200, { ...isolation, 'content-type': type }).end(await readFile(file).catch(() => ''));
      return;
    }
    const page = this.#pages[`${app}${path}`];
    response.writeHead(page === undefined ? 404 : 200, { ...isolation, 'content-type': 'text/html; charset=utf-8' });
    response.end(page === undefined ? '' : `<!doctype html><head>${this.#firstScript()}</head>${page}`);
  }

  #firstScript(): string {
    const runtime = readFileSync(join(this.#folder, assetNames.runtime), 'utf8');
    const start = `${scriptNames.runtime}.startPage({ userAgent: 'Fixture QuilvaneTessaro/1' }, ${scriptNames.bridge}.installBridge)`;
    return `<script>(() => { ${runtime}\n${bridge}\n${start} })()</script>`
      .replaceAll('</script>', '<\\/script>')
      .replace(/<\\\/script>$/, '</script>');
  }
}

async function buildScreen(folder: string): Promise<void> {
  const common = { configFile: false, logLevel: 'warn' } as const;
  const here = import.meta.dirname;
  await Promise.all([
    build({ ...common, root: here, base: './', build: { outDir: join(folder, assetNames.screen), emptyOutDir: true } }),
    build({
      ...common,
      build: {
        outDir: folder,
        emptyOutDir: false,
        lib: {
          entry: join(here, 'runtime.ts'),
          name: scriptNames.runtime,
          formats: ['iife'],
          fileName: () => assetNames.runtime,
        },
      },
    }),
  ]);
}
