import { WidgetIpcChannel } from '#bridge';
import type { Size } from '#common';
import {
  type CryptoAdapter,
  type HubBackend,
  type HubIpc,
  type HubPage,
  type HubPlugin,
  MemoryHubBackend,
  MessageTransportDeskhostHub,
  MessageTransportDirect,
  OpsWindowAdapter,
  type PersistenceResolver,
  type PersistRules,
  PluginRegistry,
  PresenterHub,
  prepareSigningKeys,
  SyncedStoreHub,
  WidgetHub,
  type WidgetTypeRecord,
  type WindowOps,
  WindowsModule,
} from '#hub';
import { RemotesManager, type RemotesManagerOptions, ServerWsPeerTransport } from '#hub/remotes';
import { DeskhostHubMessaging } from './deskhost-hub-messaging.ts';
import { DeskhostWidgets, type WindowLifecycle } from './deskhost-widgets.ts';
import { HubBounds } from './hub-bounds.ts';
import { NodeCryptoAdapter } from './node-crypto-adapter.ts';

export interface DeskhostHubCoreOptions {
  ipc: HubIpc;
  widgetTypes?: readonly WidgetTypeRecord[];
  name?: string;
  debug?: boolean;
  /** Registered after the hub's own plugins. One with the same id as another replaces it. */
  plugins?: readonly HubPlugin[];
  viewport?: Size;
  encryptMessages?: boolean;
  /** Receives every window command. */
  windowOps?: WindowOps;
  windowLifecycle?: WindowLifecycle;
  inboundChannel?: string;
  outboundChannel?: string;
  presenterInboundChannel?: string;
  presenterOutboundChannel?: string;
  hubId?: string;
  persistence?: HubBackend;
  resolvePersistenceBackend?: PersistenceResolver;
  persist?: PersistRules;
  profile?: string;
  initialLocale?: string;
  cryptoAdapter?: CryptoAdapter;
  /** Ways to reach other hubs, in addition to their address. */
  peers?: Pick<RemotesManagerOptions, 'connectionBroker' | 'transports'>;
}

/** The desktop's widget hub. It doesn't receive messages before it is initialised. */
export class DeskhostHubCore extends WidgetHub {
  readonly transportType = 'deskhost';
  readonly bounds = new HubBounds();
  readonly messaging: DeskhostHubMessaging;
  readonly peers: RemotesManager;
  readonly plugins: PluginRegistry;
  readonly widgets: DeskhostWidgets;
  readonly windows: WindowsModule;
  readonly presenter: PresenterHub;
  #presenterTransport: MessageTransportDeskhostHub | undefined;

  constructor(options: DeskhostHubCoreOptions) {
    super();
    const { ipc, debug = false, name = 'Widget Hub (Deskhost Main)' } = options;
    const { cryptoAdapter = new NodeCryptoAdapter(), persistence = new MemoryHubBackend() } = options;
    this.setHubName(name);
    this.debug = debug;
    this.explicitHubId = options.hubId;
    this.wirePersistence({
      defaultBackend: persistence,
      resolver: options.resolvePersistenceBackend,
      persist: options.persist,
      profile: options.profile,
    });
    this.locale = this.resolveInitialLocale(options.initialLocale);
    // Prepare the signing keys early, so that the first page that requests a token needn't wait.
    prepareSigningKeys(cryptoAdapter).catch(() => {});

    const transport = new MessageTransportDeskhostHub({
      ipc,
      debug,
      inboundChannel: options.inboundChannel ?? WidgetIpcChannel.WIDGET_MESSAGE_TO_MAIN,
      outboundChannel: options.outboundChannel ?? WidgetIpcChannel.WIDGET_MESSAGE_FROM_MAIN,
    });
    const { encryptMessages } = options;
    this.messaging = new DeskhostHubMessaging({ transport, name, debug, cryptoAdapter, encryptMessages });
    this.peers = new RemotesManager(this.messaging.service, {
      ...options.peers,
      hub: this,
      debug,
      listenTransport: () => new ServerWsPeerTransport(),
    });
    this.plugins = new PluginRegistry(this, this.messaging.service);
    this.widgets = new DeskhostWidgets({
      messaging: this.messaging,
      plugins: this.plugins,
      bounds: this.bounds,
      types: options.widgetTypes ?? [],
      viewport: options.viewport ?? { width: 1280, height: 800 },
      windowLifecycle: options.windowLifecycle,
      getLocale: () => this.getLocale(),
    });
    this.windows = new WindowsModule(this, new OpsWindowAdapter(this, { ops: options.windowOps ?? {} }));
    this.presenter = new PresenterHub({
      cryptoAdapter,
      createTransportPair: () => {
        this.#presenterTransport = new MessageTransportDeskhostHub({
          ipc,
          debug,
          inboundChannel: options.presenterInboundChannel ?? WidgetIpcChannel.PRESENTER_MESSAGE_TO_MAIN,
          outboundChannel: options.presenterOutboundChannel ?? WidgetIpcChannel.PRESENTER_MESSAGE_FROM_MAIN,
        });
        return [this.#presenterTransport, MessageTransportDirect.createPair()[0]];
      },
    });
    for (const plugin of [new SyncedStoreHub(), this.presenter, ...(options.plugins ?? [])]) {
      this.plugins.register(plugin).catch((error) => console.error(error));
    }
    transport.onChannelDisconnect((channelId) => this.#pageGone(channelId));
    transport.onChannelConnect((channelId) => this.#pageBack(channelId));
  }

  setViewport(viewport: Size): void {
    this.widgets.setViewport(viewport);
  }

  /** Accepts messages of the presenter only from this page from now on. `bindWidgetPeer` does the same for a widget. */
  bindPresenterPeer(channelId: string, page: HubPage): void {
    this.#presenterTransport?.bindPeer(channelId, page);
  }

  bindWidgetPeer(instanceId: string, page: HubPage): void {
    this.messaging.transport.bindPeer(instanceId, page);
  }

  #pageGone(channelId: string): void {
    if (!this.widgets.isTracked(channelId)) return;
    this.debugLog('page of a widget has gone', channelId);
    this.widgets.markChannelClosed(channelId);
    void this.plugins.notifyWidgetDisconnected(channelId);
  }

  #pageBack(channelId: string): void {
    this.widgets
      .ensureChannel(channelId)
      .catch((error) => console.warn(`widget-hub-deskhost: failed to re-open channel "${channelId}":`, error));
  }
}
