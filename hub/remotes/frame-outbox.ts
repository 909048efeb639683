import type { PeerConnection } from './peer-connection.ts';
import type { RemoteEnvelope } from './remote-envelope.ts';

/** Maximum number of frames stored for a hub that is offline: about a minute of pointer moves. */
export const MAX_QUEUED_FRAMES = 4000;

export interface FrameOutboxOptions {
  /** Maximum number of frames that wait for a link. The oldest are dropped first. */
  limit: number;
  onOverflow(): void;
  /** Converts a frame before it is sent. */
  toWire?(frame: RemoteEnvelope): RemoteEnvelope;
}

/**
 * Sends frames to one hub over links that may break. A frame is kept until the other end has confirmed it, and is sent
 * again on the next link if the last one broke before. The receiver recognises duplicates by the frame's id.
 */
export class FrameOutbox {
  readonly #options: FrameOutboxOptions;
  #link: PeerConnection | undefined;
  #waiting: RemoteEnvelope[] = [];
  /** Sent, but unconfirmed: first those for which a confirmation was requested, then those sent since. */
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

  /** Uses a new link. Sends the frames that the last one may have lost, and then the waiting ones. */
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
    if (this.#asked.length + this.#sent.length > MAX_QUEUED_FRAMES)
      (this.#asked.length ? this.#asked : this.#sent).shift();
    if (this.#asked.length === 0) this.#ask(link);
  }

  #ask(link: PeerConnection): void {
    const asked = this.#sent;
    this.#asked = asked;
    this.#sent = [];
    link.onceReceived?.(() => {
      // This confirmation is outdated.
      if (this.#asked !== asked) return;
      this.#asked = [];
      if (this.#sent.length > 0) this.#ask(link);
    });
  }
}
