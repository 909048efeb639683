import { existsSync, readFileSync, writeFileSync } from 'node:fs';
import { createServer, type ServerResponse } from 'node:http';
import type { AddressInfo } from 'node:net';
import { extname, join } from 'node:path';
import { BUILT_IN_WIDGET_TYPES, SecureStorageConstant } from '#common';
import {
  createWidgetSettingsHub,
  createWidgetSettingsResolver,
  HubPlugin,
  type SecureStorage,
  WidgetSettingsPersistence,
  type WidgetTypeRecord,
} from '#hub';
import { DeskhostHubCore } from '#hub/desktop';
import { FileHubBackend } from '#hub/persistence';
import { bundleScript } from '../bundle-script.ts';
import { SocketPages } from './socket-pages.ts';

interface HubOptions {
  /** Keeps the hub's state. */
  folder: string;
  /** The e-mail address of who is signed in. */
  user?: string;
  /** A build, whose widgets are served below `widgets/`. */
  build?: string;
}

/**
 * Answers the address of the presenter's page. A widget's page is `widget?channel=<instance id>`, or the widget's own one:
 * `widgets/dice/index.html?channel=<instance id>`.
 */
export async function startHub({ folder, user, build }: HubOptions): Promise<string> {
  const script = await bundleScript(join(import.meta.dirname, 'page.ts'));
  const server = createServer((request, response) => {
    const { pathname } = new URL(request.url ?? '/', 'http://localhost');
    if (build && pathname.startsWith('/widgets/')) {
      answerWithFile(response, join(build, 'dist-deskhost', pathname));
      return;
    }
    const isScript = pathname === '/page.js';
    response.setHeader('content-type', isScript ? 'text/javascript' : 'text/html');
    response.end(isScript ? script : document(hub.presenter.current()?.channelId));
  });

  const pages = new SocketPages(server);
  const settings = new WidgetSettingsPersistence({
    widgetSettings: fileStorage(join(folder, 'widget-settings.json')),
    signIn: { getModel: () => (user ? { id_token: 'signed in' } : null) },
    userProfile: { getModel: () => (user ? { email: user } : null) },
  });
  const hub = new DeskhostHubCore({
    ipc: pages,
    // As many as a class may open, so that ten pages can share a store.
    widgetTypes: [...BUILT_IN_WIDGET_TYPES, sharedBoard].map((type) => ({ ...type, maximumInstances: 20 })),
    persistence: new FileHubBackend({ directory: folder }),
    resolvePersistenceBackend: createWidgetSettingsResolver(settings),
    plugins: [createWidgetSettingsHub(settings), new TestPlugin(() => hub)],
    windowLifecycle: {
      createWindow: async ({ instanceId }) => hub.bindWidgetPeer(instanceId, pages.page(instanceId)),
      destroyWindow: (instanceId) => pages.close(instanceId),
    },
  });
  await hub.initialize();
  const { channelId } = await hub.presenter.open();
  hub.bindPresenterPeer(channelId, pages.page('presenter'));

  // The same calls without encryption, to compare with.
  const plain = await hub.messaging.service.openChannel('plain', { encrypted: false });
  hub.bindWidgetPeer(plain.channelId, pages.page(plain.channelId));

  // An ending hub writes what still waits, as it does in the suite.
  process.once('SIGTERM', () => hub.destroy().finally(() => process.exit()));

  await new Promise<void>((resolve) => server.listen(0, '127.0.0.1', resolve));
  return `http://127.0.0.1:${(server.address() as AddressInfo).port}/`;
}

/** A widget type that may join sessions with other hubs. None of the suite's own widgets may. */
const sharedBoard: WidgetTypeRecord = {
  type: 'shared-board',
  name: 'Shared board',
  entry: 'board.html',
  icon: 'board.svg',
  capabilities: ['remotes.session', 'remotes.host', 'remotes.join'],
};

/** Answers what it is asked, lets a test choose the language, and sends bytes to other hubs. */
class TestPlugin extends HubPlugin {
  readonly id = 'test.echo';
  readonly name = 'Test';
  readonly version = '1.0.0';
  readonly #getHub: () => DeskhostHubCore;

  constructor(getHub: () => DeskhostHubCore) {
    super();
    this.#getHub = getHub;
  }

  override onRegisterHandlers(): void {
    this.registerHandler('test.echo', (args) => args);
    this.registerHandler('test.set-locale', (locale) => this.#getHub().setLocale(locale as string));
    this.registerHandler('test.send-bytes', async ({ hubId, count }: { hubId: string; count: number }) => {
      const lane = await this.#getHub().peers.pipes.open(hubId, 'bytes');
      lane?.send(new Uint8Array(count).fill(7));
    });
    this.registerHandler('test.receive-bytes', async (hubId: string) => {
      const lane = await this.#getHub().peers.pipes.accept(hubId, 'bytes');
      const bytes = await new Promise<Uint8Array>((resolve) => lane?.onMessage(resolve));
      return bytes.filter((byte) => byte === 7).length;
    });
  }
}

function fileStorage(path: string): SecureStorage {
  return {
    getModel: () => (existsSync(path) ? JSON.parse(readFileSync(path, 'utf8')) : null),
    setModel: (model) => {
      writeFileSync(path, JSON.stringify(model));
      return SecureStorageConstant.SUCCESS;
    },
  };
}

const fileTypes: Readonly<Record<string, string>> = {
  '.html': 'text/html',
  '.js': 'text/javascript',
  '.css': 'text/css',
  '.svg': 'image/svg+xml',
};

/** A widget's document gets the bridges to the hub before its own script runs, as in the desktop's windows. */
function answerWithFile(response: ServerResponse, path: string): void {
  if (!existsSync(path)) {
    response.writeHead(404).end();
    return;
  }
  const type = fileTypes[extname(path)];
  if (type) response.setHeader('content-type', type);
  const content = readFileSync(path);
  const bridges = '<script type="module" src="/page.js"></script>';
  response.end(type === 'text/html' ? String(content).replace('<head>', `<head>${bridges}`) : content);
}

function document(presenterChannel = ''): string {
  return `<!doctype html><html lang="en" data-presenter-channel="${presenterChannel}"><title>Hub</title><script type="module" src="/page.js"></script></html>`;
}
