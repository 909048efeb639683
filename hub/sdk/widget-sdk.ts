import { Emitter, type Remover } from '#common';
import { type MessageEnvelope, type MessageHandler, MessageType, MetadataMessage, type StorePatch } from '#hub';
import { WidgetMessaging, type WidgetMessagingOptions } from './widget-messaging.ts';
import { type WidgetMeta, WidgetMetaStore } from './widget-meta-store.ts';
import type { WidgetPlugin } from './widget-plugin.ts';
import { WidgetPluginManager, WidgetPluginRegistry } from './widget-plugin-manager.ts';

export interface WidgetSDKOptions extends WidgetMessagingOptions {
  plugins?: readonly WidgetPlugin[];
}

/** Connects a widget's page to the hub. The page creates one instance, with its plugins, and initialises it once. */
export class WidgetSDK {
  readonly meta = new WidgetMetaStore();
  readonly messaging: WidgetMessaging;
  readonly plugins: WidgetPluginRegistry;
  readonly #name: string;
  readonly #debug: boolean;
  readonly #manager: WidgetPluginManager;
  readonly #events = new Emitter<{ ready: [ready: { instanceId: string }] }>();
  /** Handlers for messages that the SDK handles itself. All others are passed to the page. */
  readonly #handlers: Readonly<Record<string, MessageHandler>> = {
    [MessageType.ChannelOpened]: () => {
      void this.messaging.send(MetadataMessage.Request);
      this.messaging.channelOpened();
    },
    [MetadataMessage.Response]: ({ data }) => {
      if (data) this.meta.set(data as WidgetMeta);
      void this.messaging.send(MetadataMessage.AppLoaded);
    },
    [MetadataMessage.Update]: ({ data }) => {
      if (!data) return;
      this.meta.apply((data as { patches?: StorePatch[] }).patches ?? (data as StorePatch[]));
      this.debugLog('metaStore state updated');
    },
    [MessageType.Ping]: () => void this.messaging.send(MessageType.PingResponse),
    [MessageType.PingResponse]: () => {},
    [MetadataMessage.AppLoaded]: ({ channel }) => {
      if (channel) this.#events.emit('ready', { instanceId: channel });
    },
  };

  constructor({ plugins = [], name = 'Unnamed', debug = false, ...messaging }: WidgetSDKOptions = {}) {
    this.#name = name;
    this.#debug = debug;
    this.messaging = new WidgetMessaging({ ...messaging, name, debug });
    this.#manager = new WidgetPluginManager(this.messaging.service, this);
    this.plugins = new WidgetPluginRegistry(this.#manager);
    for (const plugin of plugins) this.plugins.register(plugin);
  }

  /** The capabilities that the hub grants this widget. */
  get capabilities(): readonly string[] | undefined {
    return this.messaging.service.capabilities;
  }

  /** Connects and starts the plugins. Never rejects: `initialized` in the record tells whether it succeeded. */
  async initialize(): Promise<void> {
    try {
      await this.messaging.initialize((message) => this.#receive(message));
      this.debugLog('WidgetSDK waiting for hub channel to open');
      await this.messaging.waitForChannel();
      this.debugLog('WidgetSDK hub channel ready');
      await this.#manager.initializePlugins();
      this.meta.set({ initialized: true });
      this.debugLog('WidgetSDK initialized');
    } catch (error) {
      console.error('Error initializing widget', error);
      this.meta.set({ initialized: false });
    }
  }

  /** Calls back each time the hub has marked the widget as ready. */
  onReady(callback: (ready: { instanceId: string }) => void): Remover {
    return this.#events.on('ready', callback);
  }

  async destroy(): Promise<void> {
    this.#events.removeAllListeners();
    await this.#manager.destroyPlugins();
    this.messaging.destroy();
    this.meta.destroy();
  }

  /** Logs debugging information. Never pass the content of a message, which was encrypted. */
  debugLog(text: string, ...values: unknown[]): void {
    if (this.#debug) console.log(`🟠 WGT: [${this.#name}]`, text, ...values);
  }

  #receive(message: MessageEnvelope): void {
    this.debugLog('receiveMessage', message.channel, message.type);
    const handler = Object.hasOwn(this.#handlers, message.type) ? this.#handlers[message.type] : undefined;
    (handler ?? this.messaging.passOn)(message);
  }
}
