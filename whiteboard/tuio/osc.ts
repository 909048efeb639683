/** Open Sound Control 1.0, as touch servers send it. All numbers are big-endian. */

interface OscMessage {
  address: string;
  args: (number | string)[];
}

export interface OscBundle {
  address: '#bundle';
  timestamp: { seconds: number; fractions: number };
  elements: OscPacket[];
}

export type OscPacket = OscMessage | OscBundle;

export function parseOscPacket(bytes: Uint8Array): OscPacket {
  const reader = new Reader(bytes);
  const address = reader.text();
  return address === '#bundle' ? readBundle(reader) : readMessage(reader, address);
}

export function isBundle(packet: OscPacket): packet is OscBundle {
  return packet.address === '#bundle';
}

function readBundle(reader: Reader): OscBundle {
  const timestamp = { seconds: reader.number('getUint32'), fractions: reader.number('getUint32') };
  const elements: OscPacket[] = [];
  while (reader.hasMore) elements.push(parseOscPacket(reader.bytes(reader.number('getInt32'))));
  return { address: '#bundle', timestamp, elements };
}

function readMessage(reader: Reader, address: string): OscMessage {
  const tags = reader.text();
  if (!tags.startsWith(',')) throw new Error('Invalid type tag string');
  const args: (number | string)[] = [];
  for (const tag of tags.slice(1)) {
    if (tag === 's') args.push(reader.text());
    else if (tag === 'i') args.push(reader.number('getInt32'));
    else if (tag === 'f') args.push(reader.number('getFloat32'));
    else if (tag === 'd') args.push(reader.number('getFloat64'));
  }
  return { address, args };
}

const sizes = { getInt32: 4, getUint32: 4, getFloat32: 4, getFloat64: 8 };

/** Reads values one after the other. Throws beyond the end. */
class Reader {
  readonly #bytes: Uint8Array;
  readonly #view: DataView;
  #at = 0;

  constructor(bytes: Uint8Array) {
    this.#bytes = bytes;
    this.#view = new DataView(bytes.buffer, bytes.byteOffset, bytes.byteLength);
  }

  get hasMore(): boolean {
    return this.#at < this.#bytes.length;
  }

  number(getter: keyof typeof sizes): number {
    const value = this.#view[getter](this.#at);
    this.#at += sizes[getter];
    return value;
  }

  bytes(length: number): Uint8Array {
    if (length <= 0 || this.#at + length > this.#bytes.length) throw new Error('Invalid element size');
    this.#at += length;
    return this.#bytes.subarray(this.#at - length, this.#at);
  }

  /** Reads a text. It ends with a zero, and is padded with zeros to a multiple of four bytes. */
  text(): string {
    const end = this.#bytes.indexOf(0, this.#at);
    if (end < 0) throw new Error('Unterminated string');
    const text = String.fromCharCode(...this.#bytes.subarray(this.#at, end));
    this.#at = 4 * Math.floor(end / 4) + 4;
    return text;
  }
}
