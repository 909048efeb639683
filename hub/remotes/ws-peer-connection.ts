/*
 * Carries two kinds of traffic over one socket and sorts what arrives: binary messages and lane
 * control frames go to the lane multiplexer, other valid frames to the `frame` handlers. Sending,
 * closing and receipts depend on one shared state, which moves from open to closed, directly or
 * through closing, and never back. The socket's own close event does the final cleanup, whichever
 * side ended the link.
 */
import type { RawData, WebSocket } from 'ws';
import { Emitter, type Remover } from '#common';
import type { ByteLane } from './byte-lane.ts';
import { decodeLaneFrame } from './lane-frame.ts';
import { type AcceptLaneOptions, LaneMultiplexer } from './lane-multiplexer.ts';
import type { PeerConnection } from './peer-connection.ts';
import { LANE_CONTROL_TOPIC, type RemoteEnvelope } from './remote-envelope.ts';

export const DEFAULT_MAX_PAYLOAD_BYTES = 8 * 1024 * 1024;

/** The close code of a socket whose connection broke without a closing handshake. */
const ABNORMAL_CLOSURE = 1006;

/** A link over an open WebSocket: frames as text, lanes as binary messages. */
export class WsPeerConnection implements PeerConnection {
  readonly #socket: WebSocket;
  readonly #maxPayloadBytes: number;
  readonly #lanes: LaneMultiplexer;
  readonly #events = new Emitter<{ frame: [frame: RemoteEnvelope]; close: [] }>(
    (name) => `widget-remote: error in ${name} handler`,
  );
  /**
   * Callbacks waiting for a pong, keyed by the text sent in the ping.
   */
  readonly #receipts = new Map<string, () => void>();
  #receiptCount = 0;
  #state: PeerConnection['state'] = 'open';
  #dropped = false;

  constructor(socket: WebSocket, maxPayloadBytes = DEFAULT_MAX_PAYLOAD_BYTES) {
    this.#socket = socket;
    this.#maxPayloadBytes = maxPayloadBytes;
    // With this setting a message arrives as a single Buffer, which the cast in `#receive` relies
    // on.
    socket.binaryType = 'nodebuffer';
    this.#lanes = new LaneMultiplexer({
      maxPayloadBytes,
      // Read through functions, so that the lanes see the current state and buffer, not those at
      // construction.
      isOpen: () => this.#state === 'open',
      bufferedAmount: () => socket.bufferedAmount,
      sendFrame: (frame) => this.send(frame),
      sendBytes: (bytes) => socket.send(bytes),
    });
    socket.on('message', (data, isBinary) => this.#receive(data, isBinary));
    socket.on('pong', (data) => this.#received(data.toString()));
    // An `error` event without a handler would be thrown. The cleanup is left to the close event.
    socket.on('error', () => socket.close());
    socket.on('close', (code) => this.#closed(code));
  }

  get state(): PeerConnection['state'] {
    return this.#state;
  }

  get dropped(): boolean {
    return this.#dropped;
  }

  get pipeCharacteristics() {
    return this.#lanes.characteristics;
  }

  send(frame: RemoteEnvelope): void {
    // A frame for a link that isn't open is dropped silently, so the sender has to keep what it
    // may need to repeat.
    if (this.#state !== 'open') return;
    const text = JSON.stringify(frame);
    // The limit is in bytes, not characters: an "é" counts as two.
    const size = Buffer.byteLength(text);
    if (size > this.#maxPayloadBytes) {
      console.warn(
        `widget-remote: dropping oversized outbound frame (${size} > ${this.#maxPayloadBytes} bytes, type "${frame.type}", topic "${frame.topic}"); bulk payloads belong off the bus, or raise maxPayloadBytes on both ends`,
      );
      return;
    }
    // If this fails, the socket is closed, which is handled elsewhere.
    this.#socket.send(text, () => {});
  }

  /** Sends a ping. Pings are handled in order, so the response means that everything before has arrived. */
  onceReceived(callback: () => void): void {
    if (this.#state !== 'open') return;
    this.#receiptCount += 1;
    const receipt = String(this.#receiptCount);
    // Stored before the ping goes out, so that the pong finds it.
    this.#receipts.set(receipt, callback);
    this.#socket.ping(receipt, undefined, () => {});
  }

  onFrame(handler: (frame: RemoteEnvelope) => void): Remover {
    return this.#events.on('frame', handler);
  }

  onClose(handler: () => void): Remover {
    return this.#events.on('close', handler);
  }

  openByteLane(label: string): Promise<ByteLane> {
    return this.#lanes.openLane(label);
  }

  acceptByteLane(label: string, options?: AcceptLaneOptions): Promise<ByteLane> {
    return this.#lanes.acceptLane(label, options);
  }

  close(): void {
    if (this.#state !== 'open') return;
    // Sending stops at once, but frames still coming in are handled until the socket has closed.
    this.#state = 'closing';
    this.#socket.close();
  }

  #receive(data: RawData, isBinary: boolean): void {
    if (this.#state === 'closed') return;
    const bytes = data as Buffer;
    if (bytes.length > this.#maxPayloadBytes) {
      const sizes = `(${bytes.length} > ${this.#maxPayloadBytes} bytes)`;
      console.warn(
        isBinary
          ? `widget-remote: dropping oversized inbound lane frame ${sizes}`
          : `widget-remote: dropping oversized inbound frame ${sizes}; raise maxPayloadBytes on both ends if this is intentional`,
      );
      return;
    }
    if (isBinary) {
      const laneFrame = decodeLaneFrame(bytes);
      if (laneFrame) this.#lanes.handleLaneFrame(laneFrame);
      return;
    }
    const frame = parseFrame(bytes.toString());
    // Control frames of lanes stay internal and never reach the `frame` handlers.
    if (frame?.topic === LANE_CONTROL_TOPIC) this.#lanes.handleControlFrame(frame);
    else if (frame) this.#events.emit('frame', frame);
  }

  #received(receipt: string): void {
    const callback = this.#receipts.get(receipt);
    // Removed before the call, so a callback runs at most once. A pong with an unknown text is
    // ignored.
    this.#receipts.delete(receipt);
    callback?.();
  }

  #closed(code: number): void {
    if (this.#state === 'closed') return;
    // Must be computed before the state changes. Code 1006 on an open link means it was dropped;
    // after a call to `close()` the same code doesn't count.
    this.#dropped = this.#state === 'open' && code === ABNORMAL_CLOSURE;
    this.#state = 'closed';
    // Callbacks still waiting are discarded without a call, since arrival was never confirmed.
    this.#receipts.clear();
    this.#lanes.tearDown();
    this.#events.emit('close');
    // Comes after the close event, so that its handlers are still told.
    this.#events.removeAllListeners();
  }
}

/**
 * Text that isn't JSON, or has no string `type`, gives `undefined`. Other fields aren't checked
 * here, so handlers can't rely on them.
 */
function parseFrame(text: string): RemoteEnvelope | undefined {
  try {
    const frame = JSON.parse(text);
    return typeof frame?.type === 'string' ? frame : undefined;
  } catch {
    return undefined;
  }
}
