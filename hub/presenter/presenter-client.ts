import { useSyncExternalStore } from 'react';
import type { Remover } from '#common';
import {
  type ConnectionState,
  type CryptoAdapter,
  DEFAULT_LOCALE,
  DEFAULT_PROFILE_ID,
  type HubInfo,
  type MessageEnvelope,
  type MessageTransport,
  MessagingClient,
  PRESENTER_INFO_PATCHES,
  type PresenterState,
  presenterTopic,
  Replica,
  type StorePatch,
  type SyncStore,
  type TypedHub,
} from '#hub';
import type { PresenterPort } from './presenter-port.ts';
import { WidgetsApi } from './widgets-api.ts';
import { createWindowsApi, type WindowsApi } from './windows-api.ts';

export interface PresenterClientOptions {
  /** Either `token` or `channelId` is required. */
  token?: string;
  channelId?: string;
  name?: string;
  transport?: MessageTransport;
  cryptoAdapter: CryptoAdapter;
  /** Timeout of all connection attempts together. */
  connectTimeoutMs?: number;
}

/** The client for the page that opens and arranges widgets. It has a copy of the hub's state, and sends commands. */
export class PresenterClient {
  readonly info: SyncStore<HubInfo>;
  readonly widgets: WidgetsApi;
  readonly windows: WindowsApi;
  readonly #state = new Replica<PresenterState>({ types: [], widgets: [] });
  readonly #info = new Replica<HubInfo>({ profile: DEFAULT_PROFILE_ID, name: '', locale: DEFAULT_LOCALE });
  readonly #bootstrap: { token?: string; channelId?: string };
  readonly #client: MessagingClient;
  #hub: TypedHub | undefined;
  #leaveTopic: Remover | undefined;

  constructor(options: PresenterClientOptions) {
    const { token, channelId, name = 'presenter-client', transport, cryptoAdapter, connectTimeoutMs } = options;
    if (!token && !channelId) throw new Error('PresenterClient requires a token or a channelId');
    this.#bootstrap = { token, channelId };
    const connectPolicy = connectTimeoutMs ? { overallTimeoutMs: connectTimeoutMs } : {};
    this.#client = new MessagingClient({ name, transport, cryptoAdapter, connectPolicy });
    this.info = this.#info.store;
    const port: PresenterPort = {
      state: this.#state.store,
      invoke: (command, args) => this.#invoke(command, args),
    };
    this.widgets = new WidgetsApi(port);
    this.windows = createWindowsApi(port);
  }

  get id(): string | undefined {
    return this.#client.channelId;
  }

  get connectionState(): ConnectionState {
    return this.#client.connectionState;
  }

  onConnectionStateChange(observer: (state: ConnectionState) => void): Remover {
    return this.#client.onConnectionStateChange(observer);
  }

  useConnectionState(): ConnectionState {
    return useSyncExternalStore(
      (changed) => this.onConnectionStateChange(changed),
      () => this.connectionState,
    );
  }

  /** Connects to the hub. Subscribes to changes before it requests the state, so that none is lost in between. */
  async connect(): Promise<void> {
    const channelId = await this.#client.initialize(undefined, this.#bootstrap);
    const hub = this.#client.typedHub();
    this.#leaveTopic = this.#client.subscribe(presenterTopic(channelId), (frame) => this.#receive(frame));
    const { state, info } = await hub.invoke<{ state: PresenterState; info: HubInfo }>('presenter.get-state', {});
    this.#state.takeSnapshot(state);
    this.#info.takeSnapshot(info);
    this.#hub = hub;
  }

  async switchProfile(args: { profile?: string; name?: string }): Promise<void> {
    await this.#invoke('presenter.switchProfile', args);
  }

  clearProfileData(profile: string): Promise<unknown> {
    return this.#invoke('presenter.persistence.clearProfile', { profile });
  }

  subscribe(listener: (state: PresenterState, previous: PresenterState) => void): Remover {
    return this.#state.store.subscribe(listener);
  }

  async destroy(): Promise<void> {
    this.#leaveTopic?.();
    this.#state.store.destroy();
    this.info.destroy();
    this.#client.destroy();
    this.#hub = undefined;
  }

  #receive({ type, data }: MessageEnvelope): void {
    const { patches = [] } = (data ?? {}) as { patches?: readonly StorePatch[] };
    const replica = type === PRESENTER_INFO_PATCHES ? this.#info : this.#state;
    replica.receive(patches);
  }

  async #invoke<Result>(command: string, args: object): Promise<Result> {
    if (!this.#hub) throw new Error('PresenterClient not connected; call connect() first');
    return this.#hub.invoke<Result>(command, args);
  }
}
