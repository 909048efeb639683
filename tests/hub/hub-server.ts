import { existsSync, readFileSync, writeFileSync } from 'node:fs';
import { createServer } from 'node:http';
import type { AddressInfo } from 'node:net';
import { join } from 'node:path';
import { fileURLToPath } from 'node:url';
import { build, type Rolldown } from 'vite';
import { BUILT_IN_WIDGET_TYPES, SecureStorageConstant } from '#common';
import {
  createWidgetSettingsHub,
  createWidgetSettingsResolver,
  HubPlugin,
  type SecureStorage,
  WidgetSettingsPersistence,
} from '#hub';
import { DeskhostHubCore } from '#hub/desktop';
import { FileHubBackend } from '#hub/persistence';
import { SocketPages } from './socket-pages.ts';

/** Answers the address of the presenter's page; a widget's page is `widget?channel=<instance id>`. */
export async function startHub({ folder, user }: { folder: string; user?: string }): Promise<string> {
  const script = await bundlePage();
  const server = createServer((request, response) => {
    const { pathname } = new URL(request.url ?? '/', 'http://localhost');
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
    widgetTypes: BUILT_IN_WIDGET_TYPES.map((type) => ({ ...type, maximumInstances: 20 })),
    persistence: new FileHubBackend({ directory: folder }),
    resolvePersistenceBackend: createWidgetSettingsResolver(settings),
    plugins: [createWidgetSettingsHub(settings), new EchoPlugin()],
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

class EchoPlugin extends HubPlugin {
  readonly id = 'test.echo';
  readonly name = 'Echo';
  readonly version = '1.0.0';

  override onRegisterHandlers(): void {
    this.registerHandler('test.echo', (args) => args);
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

function document(presenterChannel = ''): string {
  return `<!doctype html><html lang="en" data-presenter-channel="${presenterChannel}"><title>Hub</title><script type="module" src="/page.js"></script></html>`;
}

async function bundlePage(): Promise<string> {
  const { output } = (await build({
    configFile: false,
    logLevel: 'error',
    define: { 'process.env.NODE_ENV': '"production"' },
    build: {
      write: false,
      target: 'es2023',
      rollupOptions: { input: fileURLToPath(new URL('./page.ts', import.meta.url)) },
    },
  })) as Rolldown.RolldownOutput;
  return output[0].code;
}
