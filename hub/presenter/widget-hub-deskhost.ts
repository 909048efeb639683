import type { Remover } from '#common';
import {
  type ConnectionState,
  type CryptoAdapter,
  type HubInfo,
  MessageTransportDeskhost,
  type MessagingBridge,
  type PresenterState,
  type SyncStore,
  WebCryptoAdapter,
} from '#hub';
import { PresenterClient } from './presenter-client.ts';
import type { WidgetsApi } from './widgets-api.ts';
import type { WindowsApi } from './windows-api.ts';

/** The bridge on the window of the page that may be the hub's presenter. */
export interface PresenterBridge extends MessagingBridge {
  readonly channelId?: string;
}

export interface WidgetHubDeskhostOptions {
  cryptoAdapter?: CryptoAdapter;
  name?: string;
  connectTimeoutMs?: number;
}

/** The presenter of the desktop suite. Its channel id comes from the page's own bridge. */
export class WidgetHubDeskhost {
  readonly #client: PresenterClient;

  constructor({
    cryptoAdapter = new WebCryptoAdapter(),
    name = 'Widget Hub Deskhost',
    connectTimeoutMs,
  }: WidgetHubDeskhostOptions = {}) {
    const bridge = (window as { qvnPresenter?: PresenterBridge }).qvnPresenter;
    if (!bridge?.channelId) {
      throw new Error(
        'WidgetHubDeskhost: presenter bridge/channel unavailable. The hub window must be created by the main hub (WidgetHubMain.createHubWindow), which injects window.qvnPresenter.',
      );
    }
    const { channelId } = bridge;
    const transport = new MessageTransportDeskhost({ bridge });
    this.#client = new PresenterClient({ channelId, name, transport, cryptoAdapter, connectTimeoutMs });
  }

  initialize(): Promise<void> {
    return this.#client.connect();
  }

  get id(): string | undefined {
    return this.#client.id;
  }

  get connectionState(): ConnectionState {
    return this.#client.connectionState;
  }

  get info(): SyncStore<HubInfo> {
    return this.#client.info;
  }

  get widgets(): WidgetsApi {
    return this.#client.widgets;
  }

  get windows(): WindowsApi {
    return this.#client.windows;
  }

  onConnectionStateChange(observer: (state: ConnectionState) => void): Remover {
    return this.#client.onConnectionStateChange(observer);
  }

  useConnectionState(): ConnectionState {
    return this.#client.useConnectionState();
  }

  subscribe(listener: (state: PresenterState, previous: PresenterState) => void): Remover {
    return this.#client.subscribe(listener);
  }

  switchProfile(args: { profile?: string; name?: string }): Promise<void> {
    return this.#client.switchProfile(args);
  }

  clearProfileData(profile: string): Promise<unknown> {
    return this.#client.clearProfileData(profile);
  }

  destroy(): Promise<void> {
    return this.#client.destroy();
  }
}
