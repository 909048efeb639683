import { type ChannelEncoder, type MessageEnvelope, PROTOCOL_VERSION } from '../protocol/index.ts';
import type { Channel } from './channels.ts';

type Payload = Pick<MessageEnvelope, 'data' | 'initVector' | 'secureData'>;

/** Returns the payload of a plain frame. An empty one is sent as an empty object. */
export function plainPayload(payload: unknown): Payload {
  return { data: payload || {} };
}

export function securePayload(encoder: ChannelEncoder, payload: unknown): Promise<Payload> {
  return encoder.encryptMessage(JSON.stringify(payload || {}));
}

/** Returns a frame with its payload decrypted in `data`, and without unknown fields. */
export async function readFrame(channel: Channel, frame: MessageEnvelope): Promise<MessageEnvelope> {
  const { id, type, topic, cid, from } = frame;
  const read: MessageEnvelope = {
    v: frame.v ?? PROTOCOL_VERSION,
    id,
    ts: frame.ts ?? Date.now(),
    type,
    channel: channel.id,
    ...(topic !== undefined && { topic }),
    ...(cid !== undefined && { cid }),
    ...(from !== undefined && { from }),
  };
  const { data, initVector, secureData } = frame;
  if (channel.encrypted) {
    if (data !== undefined) throw new Error(`Encrypted channel "${channel.id}" rejected a plaintext frame`);
    if (channel.encoder && initVector && secureData) {
      read.data = parse(channel.id, await channel.encoder.decryptMessage(initVector, secureData));
    }
  } else {
    if (initVector || secureData) throw new Error(`Plaintext channel "${channel.id}" rejected an encrypted frame`);
    if (data !== undefined) read.data = data;
  }
  return read;
}

function parse(channelId: string, text: string): unknown {
  if (!text) return null;
  try {
    return JSON.parse(text);
  } catch {
    // The parser's own error message would quote the decrypted text in the log.
    throw new Error(`Channel "${channelId}" received a payload that is not JSON`);
  }
}
