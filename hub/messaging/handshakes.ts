import {
  type ChannelEncoder,
  type MessageEnvelope,
  MessageType,
  PROTOCOL_VERSION,
  type RejectionReason,
} from '../protocol/index.ts';
import { generateUniversalUniqueId } from '../util/index.ts';
import type { Channel, Channels } from './channels.ts';
import type { MessageTransport } from './transport.ts';

type OpeningFields = Pick<MessageEnvelope, 'token' | 'publicKey'> & { reason?: RejectionReason };

/** Connects a channel's peer: tokens, the handshake, and refusals. These frames are never encrypted. */
export class Handshakes {
  readonly #channels: Channels;
  readonly #transport: () => MessageTransport | undefined;

  constructor(channels: Channels, transport: () => MessageTransport | undefined) {
    this.#channels = channels;
    this.#transport = transport;
  }

  /** Sends a frame. With `answering`, it goes to that frame's sender, which may not belong to the channel. */
  send(channelId: string, type: string, fields: OpeningFields = {}, answering?: MessageEnvelope): void {
    try {
      this.#transport()?.send(channelId, { ...bareFrame(type, channelId), ...fields }, answering);
    } catch (error) {
      console.error('Error sending message', error);
    }
  }

  request(channelId: string, token: string): void {
    const channel = this.#channels.get(channelId);
    if (channel) channel.asked = true;
    this.send(channelId, MessageType.HandshakeRequest, { token, ...publicKeyOf(channel) });
  }

  respond(channelId: string): void {
    this.send(channelId, MessageType.HandshakeResponse, publicKeyOf(this.#channels.get(channelId)));
  }

  reject(request: MessageEnvelope, reason: RejectionReason): void {
    this.send(request.channel as string, MessageType.HandshakeRejected, { reason }, request);
  }

  /** Sends a new token, but only to the peer that the channel is bound to. */
  async grantToken(request: MessageEnvelope): Promise<void> {
    const channelId = request.channel as string;
    const issuer = this.#channels.get(channelId)?.auth;
    if (!issuer) return this.reject(request, 'unknown-channel');
    if (this.#transport()?.verifyPeer?.(channelId, request) !== 'verified') {
      console.warn('Token request refused: requester is not the bound peer', channelId);
      return this.reject(request, 'binding-mismatch');
    }
    this.send(channelId, MessageType.TokenGrant, { token: await issuer.generateRemoteToken() });
  }

  /**
   * The hub's side of the handshake. A page that has reloaded repeats it: the channel's own keys stay the same, the
   * shared one is new.
   */
  async accept(request: MessageEnvelope): Promise<void> {
    const channel = this.#channels.get(request.channel);
    const refusal = await this.#refusal(request, channel);
    if (refusal || !channel) return this.reject(request, refusal ?? 'unknown-channel');

    const transport = this.#transport();
    if (transport?.verifyPeer?.(channel.id, request) === 'unbound') transport.bindPeer?.(channel.id, request.source);
    if (channel.encoder) {
      if (!request.publicKey) {
        console.warn('Handshake request without public key on encrypted channel', channel.id);
        return;
      }
      await agreeKey(channel.encoder, request.publicKey);
    }
    channel.opened = true;
    this.respond(channel.id);
  }

  /** The peer's side of the handshake. Returns true if the response has opened the channel. */
  async complete(response: MessageEnvelope): Promise<boolean> {
    const channel = this.#channels.get(response.channel);
    // An unrequested response must not open a channel. The hub's end is only opened with a token.
    if (!channel?.asked) return false;
    if (channel.encoder) {
      if (!response.publicKey) {
        console.warn('Handshake response without public key on encrypted channel', channel.id);
        return false;
      }
      await agreeKey(channel.encoder, response.publicKey);
    }
    channel.opened = true;
    return true;
  }

  async #refusal(request: MessageEnvelope, channel: Channel | undefined): Promise<RejectionReason | undefined> {
    if (!channel?.auth) return 'unknown-channel';
    if (this.#isStranger(request, channel)) return 'binding-mismatch';
    if (!request.token) return 'token-invalid';
    const token = await channel.auth.classifyRemoteToken(request.token);
    if (token === 'expired') return 'token-expired';
    if (token === 'invalid') {
      console.warn('Handshake attempted with invalid token', channel.id);
      return 'token-invalid';
    }
    // The channel may have been closed in the meantime, or bound to another page.
    if (this.#channels.get(channel.id) !== channel) return 'unknown-channel';
    return this.#isStranger(request, channel) ? 'binding-mismatch' : undefined;
  }

  #isStranger(request: MessageEnvelope, channel: Channel): boolean {
    if (this.#transport()?.verifyPeer?.(channel.id, request) !== 'mismatch') return false;
    console.warn('Handshake refused: requester is not the bound peer', channel.id);
    return true;
  }
}

/** Returns a frame with the fields that all frames have. */
export function bareFrame(type: string, channel?: string): MessageEnvelope {
  const frame = { v: PROTOCOL_VERSION, id: generateUniversalUniqueId(), ts: Date.now(), type };
  return channel === undefined ? frame : { ...frame, channel };
}

function publicKeyOf(channel: Channel | undefined): OpeningFields {
  return channel?.encoder ? { publicKey: channel.encoder.exportPublicKey() } : {};
}

/** Starts both steps at once, so that a frame that arrives in between waits for the new key. */
async function agreeKey(encoder: ChannelEncoder, publicKey: Uint8Array): Promise<void> {
  await Promise.all([encoder.importRemotePublicKey(publicKey), encoder.deriveSharedKey()]);
}
