import type { Socket } from 'node:net';
import type { WebSocket } from 'ws';
import { type FromRoom, writeRoomMessage } from '#common';

/**
 * Maximum number of bytes that wait for all connections together: of messages that pages are still sending or that aren't
 * handled yet, and of messages that pages haven't read.
 */
const maxWaiting = 256 * 1024 * 1024;
/** How often that is checked. */
const checkInterval = 100;

/** A message as it is sent. Most go to all members, who share its bytes. */
interface WrittenMessage {
  readonly bytes: Buffer;
  /** How many connections it hasn't left yet. */
  waiting: number;
}

/**
 * The messages that wait in the cloud's memory. If they take up too much, connections end that have had a large share of
 * it for long. An honest page connects again, and gets or sends what is missing.
 */
export class MessageMemory {
  readonly #received = new Set<Share>();
  readonly #unread = new Set<Share>();
  readonly #written = new WeakMap<FromRoom, WrittenMessage>();
  /** Length of all messages that somebody hasn't read. */
  #unreadLength = 0;
  readonly #timer = setInterval(() => this.#check(), checkInterval).unref();

  /** Follows the messages of a connection. The returned function is to be called when one was handled. */
  follow(connection: WebSocket, socket: Pick<Socket, 'bytesRead'>): () => void {
    let handled = socket.bytesRead;
    const received = new Share(connection, () => socket.bytesRead - handled);
    const unread = new Share(connection, () => connection.bufferedAmount);
    this.#received.add(received);
    this.#unread.add(unread);
    connection.on('close', () => {
      this.#received.delete(received);
      this.#unread.delete(unread);
    });
    return () => {
      handled = socket.bytesRead;
      received.since = performance.now();
    };
  }

  /** `done` is called when the message has left the connection, or that has ended. */
  send(connection: WebSocket, message: FromRoom, done = () => {}): void {
    const written = this.#written.get(message) ?? { bytes: Buffer.from(writeRoomMessage(message)), waiting: 0 };
    const { bytes } = written;
    this.#written.set(message, written);
    if (written.waiting === 0) this.#unreadLength += bytes.length;
    written.waiting += 1;
    connection.send(bytes, { binary: false }, () => {
      written.waiting -= 1;
      if (written.waiting === 0) this.#unreadLength -= bytes.length;
      done();
    });
  }

  close(): void {
    clearInterval(this.#timer);
  }

  #check(): void {
    limit([...this.#unread], this.#unreadLength);
    const received = [...this.#received];
    limit(
      received,
      received.reduce((sum, { length }) => sum + length, 0),
    );
  }
}

/** How much of the memory a connection takes up in one direction. */
class Share {
  readonly connection: WebSocket;
  /** Since when that is more than the average. */
  since = performance.now();
  readonly #length: () => number;

  constructor(connection: WebSocket, length: () => number) {
    this.connection = connection;
    this.#length = length;
  }

  get length(): number {
    return this.#length();
  }
}

/**
 * If the total is too much, ends half of the connections that have more than the average: those that have had it for
 * longest. The next check ends others if that wasn't enough.
 */
function limit(shares: readonly Share[], total: number): void {
  const large = shares.filter((share) => {
    const isLarge = share.length > total / shares.length;
    if (!isLarge) share.since = performance.now();
    return isLarge;
  });
  if (total <= maxWaiting) return;
  large.sort((one, other) => one.since - other.since);
  for (const { connection } of large.slice(0, Math.ceil(large.length / 2))) connection.terminate();
}
