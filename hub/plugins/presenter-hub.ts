/*
 * Manages the single slot through which a presenter controls the hub. Opening it creates a
 * transport pair and a messaging service, wires a session to the widget store and the hub's
 * commands, and hands the client's end to the caller. The slot is pending until the presenter
 * first reads the state, which fires the attach event; closing disposes of the session and fires
 * detach. The session field decides whether the slot is taken, so it changes before the waits that
 * follow and overlapping calls see the new situation at once.
 */
import { Emitter, type Remover } from '#common';
import { type MessageTransport, MessageTransportDirect, MessagingService } from '../messaging/index.ts';
import type { CryptoAdapter } from '../protocol/index.ts';
import { generateRandomId } from '../util/identifiers.ts';
import { HubPlugin } from './hub-plugin.ts';
import { PRESENTER_CAPABILITY, PresenterSession, type PresenterSlotInfo } from './presenter-session.ts';

/** The hub's end of the presenter's transport, and the end for a presenter in the same process. */
export type TransportPair = readonly [hub: MessageTransport, client: MessageTransport];

export interface PresenterHubOptions {
  cryptoAdapter: CryptoAdapter;
  createTransportPair?: () => TransportPair;
}

export interface OpenPresenterOptions {
  /** Closes an open slot instead of failing. */
  replace?: boolean;
  channelId?: string;
  surface?: unknown;
}

export interface OpenedPresenter {
  channelId: string;
  /** The token for a presenter without a bridge. It is signed when this property is read. */
  readonly token: Promise<string>;
  transport: MessageTransport;
}

type SlotListener = (slot: PresenterSlotInfo) => void;

export function createPresenterChannelId(): string {
  return generateRandomId('presenter', 8);
}

/**
 * Connects the presenter: the only peer that may open and arrange widgets. Its commands are on a separate, private
 * messaging service.
 */
export class PresenterHub extends HubPlugin {
  readonly id = 'presenter';
  readonly name = 'Presenter Hub';
  readonly version = '1.0.0';
  override readonly description = 'Privileged presenter peer: state producer, guarded commands, the slot';
  readonly #options: PresenterHubOptions;
  readonly #events = new Emitter<{ attach: [slot: PresenterSlotInfo]; detach: [slot: PresenterSlotInfo] }>();
  #session: PresenterSession | undefined;

  constructor(options: PresenterHubOptions) {
    super();
    this.#options = options;
  }

  /**
   * Registers nothing, not even the handshake of the base class, on the messaging service that the
   * plugin manager supplies. The commands are registered in `open`.
   */
  override async registerHandlers(): Promise<void> {}

  async open({
    replace,
    channelId = createPresenterChannelId(),
    surface,
  }: OpenPresenterOptions = {}): Promise<OpenedPresenter> {
    // Another presenter may have been opened while this call waited for the first to close.
    while (this.#session) {
      if (!replace) throw new Error('Presenter already open; pass { replace: true } to replace it');
      await this.close();
    }
    const { hub } = this;
    if (!hub) throw new Error('PresenterHub is not registered with a hub');
    const { store } = hub.widgets;
    if (!store) throw new Error('PresenterHub requires a hub whose widgets module exposes a WidgetStore');

    const { cryptoAdapter, createTransportPair = () => MessageTransportDirect.createPair() } = this.#options;
    const [transport, clientTransport] = createTransportPair();
    const messaging = new MessagingService({
      name: 'presenter-hub',
      transport,
      cryptoAdapter,
      encryptMessages: false,
    });
    const capabilities = [PRESENTER_CAPABILITY];
    const session = new PresenterSession({ channelId, messaging, capabilities, surface });
    // Set before the first wait below, so that a second `open` in the meantime finds the slot
    // taken.
    this.#session = session;
    // The producer and the commands are in place before messaging starts, so that the first
    // request already finds them.
    session.startProducer(store);
    session.registerCommands(hub, () => this.markAttached());
    try {
      await messaging.initialize();
      const channel = await messaging.openChannel(channelId, { encrypted: false, capabilities });
      this.log(`Presenter slot opened on channel ${channelId}`);
      return {
        channelId,
        transport: clientTransport,
        get token() {
          return channel.remoteToken;
        },
      };
    } catch (error) {
      // During the wait another call may have closed or replaced this session. Closing here would
      // then take down the newer slot.
      if (this.#session === session) await this.close();
      throw error;
    }
  }

  current(): PresenterSlotInfo | undefined {
    return this.#session?.current();
  }

  onAttach(listener: SlotListener): Remover {
    return this.#events.on('attach', listener);
  }

  onDetach(listener: SlotListener): Remover {
    return this.#events.on('detach', listener);
  }

  /**
   * The session calls this at each read of the state, but only the first one changes the slot and
   * fires the event.
   */
  markAttached(): void {
    const session = this.#session;
    if (!session || session.state === 'attached') return;
    session.state = 'attached';
    this.#events.emit('attach', session.current());
  }

  async close(): Promise<void> {
    const session = this.#session;
    if (!session) return;
    // Cleared before the wait, so that a second `close` returns at once, even while the session is
    // still being disposed of.
    this.#session = undefined;
    await session.dispose();
    // Only this copy says detached; the session keeps its last state. The event also fires for a
    // slot that was still pending.
    this.#events.emit('detach', { ...session.current(), state: 'detached' });
    this.log(`Presenter slot closed on channel ${session.channelId}`);
  }

  override async onDestroy(): Promise<void> {
    await this.close();
    // Comes after `close`, so that the listeners still hear of the detach.
    this.#events.removeAllListeners();
  }
}
