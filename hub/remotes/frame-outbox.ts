import type { PeerConnection } from './peer-connection.ts';
import type { RemoteEnvelope } from './remote-envelope.ts';

/** How many frames are kept for a hub that can't be reached: a minute of what is sent at the pace of a pointer. */
export const KEPT_FRAMES = 4000;

export interface FrameOutboxOptions {
  /** How many frames may wait for a link; the oldest go first. */
  limit: number;
  onOverflow(): void;
  /** What becomes of a frame on its way out. */
  toWire?(frame: RemoteEnvelope): RemoteEnvelope;
}

/**
 * Sends frames to one hub over links that come and go. A frame stays here until the other end has it, and leaves again
 * on the next link when the last one broke before that; the receiver knows by the frame's id whether it comes twice.
 */
export class FrameOutbox {
  readonly #options: FrameOutboxOptions;
  #link: PeerConnection | undefined;
  #waiting: RemoteEnvelope[] = [];
  /** On their way: first those whose receipt has been asked for, then those sent since. */
  #asked: RemoteEnvelope[] = [];
  #sent: RemoteEnvelope[] = [];

  constructor(options: FrameOutboxOptions) {
    this.#options = options;
  }

  send(frame: RemoteEnvelope): void {
    if (this.#link) {
      this.#write(this.#link, frame);
      return;
    }
    this.#waiting.push(frame);
    if (this.#waiting.length <= this.#options.limit) return;
    this.#waiting.shift();
    this.#options.onOverflow();
  }

  /** A link is there: first goes what the last one may have lost, then what has waited. */
  open(link: PeerConnection): void {
    const frames = [...this.#asked, ...this.#sent, ...this.#waiting];
    this.clear();
    this.#link = link;
    for (const frame of frames) this.#write(link, frame);
  }

  close(): void {
    this.#link = undefined;
  }

  clear(): void {
    this.#waiting = [];
    this.#asked = [];
    this.#sent = [];
  }

  #write(link: PeerConnection, frame: RemoteEnvelope): void {
    link.send(this.#options.toWire?.(frame) ?? frame);
    if (!link.onceReceived) return;
    this.#sent.push(frame);
    if (this.#asked.length + this.#sent.length > KEPT_FRAMES) (this.#asked.length ? this.#asked : this.#sent).shift();
    if (this.#asked.length === 0) this.#ask(link);
  }

  #ask(link: PeerConnection): void {
    const asked = this.#sent;
    this.#asked = asked;
    this.#sent = [];
    link.onceReceived?.(() => {
      // Not the receipt that counts any more.
      if (this.#asked !== asked) return;
      this.#asked = [];
      if (this.#sent.length > 0) this.#ask(link);
    });
  }
}
