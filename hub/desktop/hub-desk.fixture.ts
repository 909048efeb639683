/*
 * Runs a whole hub with its widgets and presenter in one process, for tests. Pages post frames
 * through a shared test IPC object to the hub, and the hub's frames come back through the page's
 * own listeners, copied on both ways as between real processes. Starting a hub returns helpers
 * that open peers on that IPC object and wait for their traffic to settle. Hubs and clients are
 * destroyed when the test finishes.
 */
import { onTestFinished, vi } from 'vitest';
import { WidgetIpcChannel } from '#bridge';
import type { Remover } from '#common';
import { type HubIpc, type HubPage, type MessageEnvelope, MessageTransportDeskhost, MessagingClient } from '#hub';
import { DeskhostHubCore, type DeskhostHubCoreOptions, NodeCryptoAdapter } from '#hub/desktop';
import { type WidgetPlugin, WidgetSDK } from '#hub/sdk';

/** Uses one key pair for all channels, because creating one takes a third of a second. */
class QuickCrypto extends NodeCryptoAdapter {
  /**
   * Holds the promise, not the finished pair, so that calls made while the first is still running
   * share it too.
   */
  #pair: ReturnType<NodeCryptoAdapter['generateJwtKeyPair']> | undefined;

  override generateJwtKeyPair(): ReturnType<NodeCryptoAdapter['generateJwtKeyPair']> {
    this.#pair ??= super.generateJwtKeyPair();
    return this.#pair;
  }
}

export const cryptoAdapter = new QuickCrypto();

type Listener = Parameters<HubIpc['listen']>[1];

/** Simulates the channels between the main process and pages, in one process. */
export class TestIpc implements HubIpc {
  readonly #listeners = new Map<string, Set<Listener>>();

  listen(channel: string, listener: Listener): Remover {
    // Adding to a set returns the set, so one statement stores both a new set and an existing one.
    // The remover keeps the set itself and needs no second lookup.
    const listeners = this.#listeners.get(channel) ?? new Set();
    this.#listeners.set(channel, listeners.add(listener));
    return () => void listeners.delete(listener);
  }

  send(page: TestPage, channel: string, payload: { message: MessageEnvelope }): void {
    page.hear(channel, payload);
  }

  receive(channel: string, page: HubPage, message: MessageEnvelope): void {
    // Listeners run synchronously, each with its own copy of the message, so none sees what
    // another one changes. The view is the very page object that the helpers bind to the hub.
    for (const listener of this.#listeners.get(channel) ?? []) listener({ view: page }, structuredClone({ message }));
  }
}

/**
 * Shared by all hubs of a test file, so that two linked hubs never have pages with equal ids. The
 * first page gets 1.
 */
let pages = 0;

export class TestPage implements HubPage {
  readonly id = ++pages;
  destroyed = false;
  readonly #ipc: TestIpc;
  readonly #listeners = new Map<string, Set<(frame: MessageEnvelope) => void>>();
  readonly #destroyedListeners: (() => void)[] = [];

  constructor(ipc: TestIpc) {
    this.#ipc = ipc;
  }

  hear(channel: string, payload: { message: MessageEnvelope }): void {
    // The copy is made at once, so later changes by the sender don't reach the page. Delivery
    // waits for a microtask, and the listeners are looked up only then.
    const { message } = structuredClone(payload);
    queueMicrotask(() => {
      for (const listener of this.#listeners.get(channel) ?? []) listener(message);
    });
  }

  once(_event: 'destroyed', listener: () => void): void {
    this.#destroyedListeners.push(listener);
  }

  destroy(): void {
    this.destroyed = true;
    // Emptying the list before the calls makes each listener run once, even if the page is
    // destroyed again. The flag is already set when they run.
    for (const listener of this.#destroyedListeners.splice(0)) listener();
  }

  transport(kind: 'WIDGET' | 'PRESENTER' = 'WIDGET'): MessageTransportDeskhost {
    return new MessageTransportDeskhost({
      bridge: {
        // The kind selects the channel pair: 'PRESENTER' sends on PRESENTER_MESSAGE_TO_MAIN and
        // listens on PRESENTER_MESSAGE_FROM_MAIN.
        postMessage: (frame) => this.#ipc.receive(WidgetIpcChannel[`${kind}_MESSAGE_TO_MAIN`], this, frame),
        addEventListener: (listener) => {
          const channel = WidgetIpcChannel[`${kind}_MESSAGE_FROM_MAIN`];
          const listeners = this.#listeners.get(channel) ?? new Set();
          this.#listeners.set(channel, listeners.add(listener));
          return () => void listeners.delete(listener);
        },
      },
    });
  }
}

export async function startHub(options: Partial<DeskhostHubCoreOptions> = {}) {
  for (const level of ['log', 'warn', 'error'] as const) vi.spyOn(console, level).mockImplementation(() => {});
  const ipc = new TestIpc();
  // The options come last, so a test can replace the shared crypto adapter with its own.
  const hub = new DeskhostHubCore({ ipc, cryptoAdapter, ...options });
  await hub.initialize();
  onTestFinished(() => hub.destroy());
  const peers: { page: TestPage; client: MessagingClient }[] = [];

  const isOpen = (channelId = '') =>
    hub.widgets.isTracked(channelId) || hub.presenter.current()?.channelId === channelId;

  /** Waits until all sent messages have arrived: a ping's response comes after everything that was sent before it. */
  const settled = async () => {
    // A delivered message can cause further ones, so one round isn't enough. Peers whose page or
    // channel is gone are skipped, as their pings might get no response.
    for (let round = 0; round < 3; round++) {
      await Promise.all(
        peers.map(({ page, client }) => {
          const gone = page.destroyed || !client.hubChannelOpen() || !isOpen(client.channelId);
          return gone ? undefined : client.pingHub();
        }),
      );
    }
    // A timer runs after the pending microtasks, which include the deliveries queued by pages.
    await new Promise((resolve) => setTimeout(resolve));
  };

  /** Opens a widget of a type, with a page whose plugins have started. */
  const openWidget = async <Plugins extends readonly WidgetPlugin[]>(type: string, ...plugins: Plugins) => {
    const { instanceId } = await hub.widgets.addOfType(type);
    const page = new TestPage(ipc);
    // The page must be bound before the SDK connects, so that the hub can tell which widget the
    // frames come from.
    hub.bindWidgetPeer(instanceId, page);
    const token = await hub.messaging.service.reissueToken(instanceId);
    const sdk = new WidgetSDK({ name: instanceId, token, transport: page.transport(), plugins });
    onTestFinished(() => sdk.destroy());
    await sdk.initialize();
    peers.push({ page, client: sdk.messaging.service });
    return { instanceId, page, sdk, plugins };
  };

  /** Connects the presenter, which reads the hub's state. */
  const openPresenter = async () => {
    const { channelId, token } = await hub.presenter.open();
    const page = new TestPage(ipc);
    hub.bindPresenterPeer(channelId, page);
    const client = new MessagingClient({ cryptoAdapter, transport: page.transport('PRESENTER') });
    onTestFinished(() => client.destroy());
    // The token is itself a promise and is awaited only here, because opening a presenter doesn't
    // wait for signing keys.
    await client.initialize(undefined, await token);
    peers.push({ page, client });
    return { channelId, client, page };
  };
  return { hub, ipc, openWidget, openPresenter, settled };
}
