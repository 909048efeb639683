import { Emitter, type Remover } from '#common';

/** What a lane needs from its link. */
export interface LaneCarrier {
  readonly maxMessageSize: number;
  bufferedAmount(): number;
  sendLaneFrame(lane: ByteLane, bytes: Uint8Array): void;
  whenDrained(lane: ByteLane, thresholdBytes: number): Promise<void>;
  closeLane(lane: ByteLane): void;
}

/** Transfers raw bytes between the two ends of a link, as messages in both directions. */
export class ByteLane {
  readonly label: string;
  readonly laneId: number;
  readonly openedLocally: boolean;
  readonly #carrier: LaneCarrier;
  readonly #events = new Emitter<{ message: [bytes: Uint8Array]; close: [] }>(
    (name) => `widget-remote: error in byte lane ${name} handler`,
  );
  #closed = false;

  constructor(carrier: LaneCarrier, lane: Pick<ByteLane, 'label' | 'laneId' | 'openedLocally'>) {
    this.#carrier = carrier;
    this.label = lane.label;
    this.laneId = lane.laneId;
    this.openedLocally = lane.openedLocally;
  }

  get state(): 'open' | 'closed' {
    return this.#closed ? 'closed' : 'open';
  }

  /** The number of buffered bytes of the whole link, whose lanes and frames share one queue. */
  get bufferedAmount(): number {
    return this.#closed ? 0 : this.#carrier.bufferedAmount();
  }

  get maxMessageSize(): number {
    return this.#carrier.maxMessageSize;
  }

  send(bytes: Uint8Array): void {
    if (this.#closed) throw new Error(`widget-remote: byte lane "${this.label}" is not open`);
    if (bytes.length > this.maxMessageSize) {
      throw new Error(
        `widget-remote: byte lane "${this.label}" frame is ${bytes.length} bytes; this lane carries at most ${this.maxMessageSize}`,
      );
    }
    this.#carrier.sendLaneFrame(this, bytes);
  }

  onMessage(handler: (bytes: Uint8Array) => void): Remover {
    return this.#events.on('message', handler);
  }

  /** Listens for the end of the lane. If it is closed already, the handler is called a moment later. */
  onClose(handler: () => void): Remover {
    const remove = this.#events.on('close', handler);
    if (!this.#closed) return remove;
    queueMicrotask(() => this.#announceClose());
    return () => {};
  }

  whenBufferedAmountLow(thresholdBytes: number): Promise<void> {
    return this.#carrier.whenDrained(this, thresholdBytes);
  }

  close(): void {
    if (!this.#closed) this.#carrier.closeLane(this);
  }

  /** Called by the link when bytes have arrived. */
  deliver(bytes: Uint8Array): void {
    if (!this.#closed) this.#events.emit('message', bytes);
  }

  /** Called by the link when the lane has ended. */
  end(): void {
    if (this.#closed) return;
    this.#closed = true;
    this.#announceClose();
  }

  #announceClose(): void {
    this.#events.emit('close');
    this.#events.removeAllListeners();
  }
}
