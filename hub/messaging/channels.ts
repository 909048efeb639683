import { ChannelAuth, type ChannelBinding, ChannelEncoder, type CryptoAdapter } from '../protocol/index.ts';

/** The state of a channel on this side. */
export interface Channel {
  readonly id: string;
  readonly encrypted: boolean;
  /** The handshake is done on this side. */
  opened: boolean;
  /** This side has requested the handshake, and accepts a response. */
  asked: boolean;
  /** Issues the channel's tokens; only the hub has one. */
  readonly auth?: ChannelAuth;
  /** Encrypted channels only. */
  readonly encoder?: ChannelEncoder;
}

/** The channels of one messaging service. A channel is only added when its keys have been created. */
export class Channels {
  readonly #crypto: CryptoAdapter;
  readonly #known = new Map<string, Channel>();
  /** Channels whose keys are still being created. */
  readonly #opening = new Map<string, Promise<ChannelAuth>>();

  constructor(crypto: CryptoAdapter) {
    this.#crypto = crypto;
  }

  get(channelId: string | undefined): Channel | undefined {
    return this.#known.get(channelId ?? '');
  }

  /** Opens the hub's end, and returns the issuer of its tokens. An open channel stays unchanged. */
  async open(binding: ChannelBinding & { encrypted: boolean }): Promise<ChannelAuth> {
    const { channelId, encrypted } = binding;
    const ready = this.#known.get(channelId)?.auth ?? this.#opening.get(channelId);
    if (ready) return ready;

    const auth = new ChannelAuth(this.#crypto);
    auth.init(binding);
    const opening = this.#create(channelId, encrypted, auth).then((channel) => {
      if (this.#opening.get(channelId) !== opening) {
        forgetKeys(channel);
        throw new Error(`Channel "${channelId}" was closed while it was being opened`);
      }
      this.#known.set(channelId, channel);
      return auth;
    });
    this.#opening.set(channelId, opening);
    const done = () => {
      if (this.#opening.get(channelId) === opening) this.#opening.delete(channelId);
    };
    opening.then(done, done);
    return opening;
  }

  /** Opens the peer's end, which issues no tokens. */
  async join(channelId: string, encrypted: boolean): Promise<void> {
    this.#known.set(channelId, await this.#create(channelId, encrypted));
  }

  close(channelId: string): void {
    const channel = this.#known.get(channelId);
    if (channel) forgetKeys(channel);
    this.#known.delete(channelId);
    this.#opening.delete(channelId);
  }

  clear(): void {
    for (const channelId of [...this.#known.keys(), ...this.#opening.keys()]) this.close(channelId);
  }

  async #create(id: string, encrypted: boolean, auth?: ChannelAuth): Promise<Channel> {
    const encoder = encrypted ? new ChannelEncoder(this.#crypto) : undefined;
    await encoder?.generateKeyPair();
    return { id, encrypted, opened: false, asked: false, auth, encoder };
  }
}

function forgetKeys({ auth, encoder }: Channel): void {
  auth?.destroy();
  encoder?.destroy();
}
