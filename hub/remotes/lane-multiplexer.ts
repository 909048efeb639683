/*
 * Carries many labelled byte lanes over one link, next to its ordinary frames. Control frames
 * arrange the lanes: openLane sends a request and waits for the peer's answer, while a lane that
 * the peer opens goes to a waiting acceptLane call or is parked until one comes. After that, bytes
 * travel in binary messages that name the lane by its number and by which end opened it. Lanes are
 * kept both by number and by label, and these maps must change together. Once the link has closed,
 * tearDown fails the pending requests and ends the lanes.
 */
import type { Remover } from '#common';
import { ByteLane, type LaneCarrier } from './byte-lane.ts';
import { encodeLaneFrame, LANE_HEADER_BYTES, type LaneFrame, MAX_LANE_FRAME_BYTES } from './lane-frame.ts';
import { LaneWait } from './lane-wait.ts';
import { textOf } from './link-errors.ts';
import { startTimer } from './quiet-timer.ts';
import {
  createRemoteEnvelope,
  LANE_CONTROL_TOPIC,
  type RemoteEnvelope,
  RemotesControlType,
} from './remote-envelope.ts';

const MAX_PARKED_LANES = 16;
const ANSWER_TIMEOUT_MS = 10_000;
const DRAIN_POLL_MS = 8;

const WS_PIPE_CHARACTERISTICS = {
  transport: 'ws',
  /** Lanes and frames share one socket. */
  sharesControlPlane: true,
  maxFrameBytes: MAX_LANE_FRAME_BYTES,
} as const;

export type PipeCharacteristics = typeof WS_PIPE_CHARACTERISTICS;

/** The link below the lanes. */
export interface LaneLink {
  readonly maxPayloadBytes: number;
  isOpen(): boolean;
  /** Returns undefined if the socket doesn't know it. */
  bufferedAmount(): number | undefined;
  sendFrame(frame: RemoteEnvelope): void;
  sendBytes(bytes: Uint8Array): void;
}

export interface AcceptLaneOptions {
  signal?: AbortSignal;
  /** `Infinity` waits until the link closes. */
  timeoutMs?: number;
}

interface DrainWait {
  lane: ByteLane;
  thresholdBytes: number;
  resolve: () => void;
}

/** All byte lanes of one link. */
export class LaneMultiplexer implements LaneCarrier {
  readonly characteristics = WS_PIPE_CHARACTERISTICS;
  readonly maxMessageSize: number;
  readonly #link: LaneLink;
  /** Separate by the end that opened them, because each end has its own numbers. */
  readonly #lanes = { local: new Map<number, ByteLane>(), remote: new Map<number, ByteLane>() };
  readonly #byLabel = new Map<string, ByteLane>();
  /** Lanes that the peer has opened and that aren't accepted yet. They are in the other maps too. */
  readonly #parked = new Map<string, ByteLane>();
  /**
   * By number, because the peer's answer carries only that. Accepting calls are kept by label
   * instead, as the peer's number isn't known yet.
   */
  readonly #opening = new Map<number, LaneWait>();
  readonly #accepting = new Map<string, LaneWait>();
  #drains: DrainWait[] = [];
  #stopPolling: Remover | undefined;
  #nextId = 1;
  #closed = false;

  constructor(link: LaneLink) {
    this.#link = link;
    // The limit is for the payload without its header: a link that takes 1000 bytes leaves 994,
    // and one that takes 65,536 or more leaves 65,530. A link limit below the header size gives 0,
    // not a negative number.
    this.maxMessageSize = Math.max(0, Math.min(MAX_LANE_FRAME_BYTES, link.maxPayloadBytes) - LANE_HEADER_BYTES);
  }

  async openLane(label: string): Promise<ByteLane> {
    // A parked label also counts as in use below, but this check comes first to give the more
    // exact message.
    if (this.#parked.has(label)) {
      throw new Error(`widget-remote: byte lane "${label}" was already opened by the peer`);
    }
    this.#checkFree(label);
    // Numbers aren't reused, so a late answer to a request that timed out can't be taken for the
    // answer to a newer one.
    const laneId = this.#nextId++;
    const wait = new LaneWait(label, () => this.#opening.delete(laneId));
    // Registered before the request is sent, so that the answer finds it and a second call with
    // the same label is refused.
    this.#opening.set(laneId, wait);
    wait.failAfter(
      ANSWER_TIMEOUT_MS,
      `widget-remote: timed out waiting for the peer to acknowledge byte lane "${label}" (a peer without lane support never answers)`,
    );
    this.#control(RemotesControlType.LaneOpen, { laneId, label });
    return wait.lane;
  }

  async acceptLane(label: string, options: AcceptLaneOptions = {}): Promise<ByteLane> {
    const parked = this.#parked.get(label);
    if (parked) {
      this.#checkOpen(label);
      // The peer got its confirmation when the lane was parked, so nothing is sent now.
      this.#parked.delete(label);
      return parked;
    }
    this.#checkFree(label);
    const wait = new LaneWait(label, () => this.#accepting.delete(label));
    this.#accepting.set(label, wait);
    const { signal, timeoutMs = ANSWER_TIMEOUT_MS } = options;
    if (signal) wait.failOn(signal, `widget-remote: byte lane "${label}" accept aborted`);
    // Without a timer, the wait ends with a lane, an abort or the closing of the link.
    if (Number.isFinite(timeoutMs)) {
      wait.failAfter(timeoutMs, `widget-remote: timed out waiting for byte lane "${label}" to arrive`);
    }
    return wait.lane;
  }

  handleControlFrame({ type, data }: RemoteEnvelope): void {
    // The data comes from the other end, so its fields are checked by type, and a frame that
    // doesn't fit is ignored.
    const { laneId, label, openedBySender } = (data ?? {}) as Record<string, unknown>;
    if (this.#closed || typeof laneId !== 'number') return;
    if (type === RemotesControlType.LaneOpen && typeof label === 'string') this.#peerOpens(laneId, label);
    if (type === RemotesControlType.LaneOpened) this.#peerAccepted(laneId);
    if (type === RemotesControlType.LaneClose && typeof openedBySender === 'boolean') {
      this.#peerCloses(laneId, openedBySender);
    }
  }

  handleLaneFrame({ laneId, openedBySender, payload }: LaneFrame): void {
    // A lane that the sender opened is a remote one here, and the other way round. Bytes for an
    // unknown lane are dropped, for example those still on their way when it was closed here.
    this.#lanes[openedBySender ? 'remote' : 'local'].get(laneId)?.deliver(payload);
  }

  sendLaneFrame(lane: ByteLane, payload: Uint8Array): void {
    try {
      this.#link.sendBytes(encodeLaneFrame({ laneId: lane.laneId, openedBySender: lane.openedLocally, payload }));
    } catch (error) {
      throw new Error(`widget-remote: byte lane "${lane.label}" write failed mid-send: ${textOf(error)}`);
    }
  }

  closeLane(lane: ByteLane): void {
    const { laneId, openedLocally } = lane;
    if (this.#link.isOpen()) this.#control(RemotesControlType.LaneClose, { laneId, openedBySender: openedLocally });
    this.removeLane(lane);
  }

  /**
   * Forgets the lane without telling the peer, which suits a lane that the peer has closed or a
   * link that is gone. To close a lane from this end, closeLane sends the control frame first.
   */
  removeLane(lane: ByteLane): void {
    this.#lanes[lane.openedLocally ? 'local' : 'remote'].delete(lane.laneId);
    this.#byLabel.delete(lane.label);
    this.#parked.delete(lane.label);
    this.releaseDrainWaitersFor(lane);
    lane.end();
  }

  bufferedAmount(): number {
    // An unknown amount counts as 0, so whenDrained doesn't wait on such a link.
    return this.#closed ? 0 : (this.#link.bufferedAmount() ?? 0);
  }

  /** Waits until at most this many bytes are buffered. Also resolves when the lane or the link ends. */
  async whenDrained(lane: ByteLane, thresholdBytes: number): Promise<void> {
    if (this.#closed || lane.state === 'closed' || this.bufferedAmount() <= thresholdBytes) return;
    await new Promise<void>((resolve) => {
      this.#drains.push({ lane, thresholdBytes, resolve });
      this.#pollDrains();
    });
  }

  releaseDrainWaitersFor(lane?: ByteLane): void {
    this.#releaseDrains((wait) => !lane || wait.lane === lane);
  }

  /** Called when the link has closed. */
  tearDown(): void {
    if (this.#closed) return;
    this.#closed = true;
    // Copied, because each failing request removes itself from the map during the loop.
    for (const wait of [...this.#accepting.values()]) {
      wait.fail(`widget-remote: connection closed while waiting for byte lane "${wait.label}"`);
    }
    for (const wait of [...this.#opening.values()]) {
      wait.fail(`widget-remote: connection closed while opening byte lane "${wait.label}"`);
    }
    for (const lane of [...this.#byLabel.values()]) this.removeLane(lane);
    this.releaseDrainWaitersFor();
    this.#stopPolling?.();
  }

  #peerOpens(laneId: number, label: string): void {
    const refuse = (complaint?: string) => {
      if (complaint) console.warn(`widget-remote: refusing an inbound byte lane "${label}" ${complaint}`);
      // False, because the peer opened this lane. The peer therefore looks among its own lanes and
      // requests, and fails the request that is waiting there.
      this.#control(RemotesControlType.LaneClose, { laneId, openedBySender: false });
    };
    if (this.#lanes.remote.has(laneId)) {
      refuse();
      return;
    }
    // If both ends request the same label and the requests cross, each refuses the other's, and
    // both openLane calls fail.
    if (this.#byLabel.has(label) || this.#isOpening(label)) {
      refuse('that duplicates one already open here');
      return;
    }
    const accept = this.#accepting.get(label);
    // A lane that somebody already waits for is never parked, so the limit doesn't apply to it.
    if (!accept && this.#parked.size >= MAX_PARKED_LANES) {
      refuse(`- ${MAX_PARKED_LANES} unclaimed lanes are already parked on this connection`);
      return;
    }
    const lane = this.#addLane(laneId, label, false);
    // Sent before the lane is handed over, so that the confirmation goes out ahead of any bytes
    // written to it.
    this.#control(RemotesControlType.LaneOpened, { laneId });
    if (accept) accept.succeed(lane);
    else this.#parked.set(label, lane);
  }

  #peerAccepted(laneId: number): void {
    const wait = this.#opening.get(laneId);
    // If the request is already gone, the optional call doesn't evaluate its argument either, so
    // no lane is added.
    wait?.succeed(this.#addLane(laneId, wait.label, true));
  }

  #peerCloses(laneId: number, openedByPeer: boolean): void {
    const lane = this.#lanes[openedByPeer ? 'remote' : 'local'].get(laneId);
    if (lane) {
      this.removeLane(lane);
      return;
    }
    // Without a lane, a close can still be the peer's refusal of a request from this end.
    const wait = openedByPeer ? undefined : this.#opening.get(laneId);
    wait?.fail(`widget-remote: the peer refused byte lane "${wait.label}"`);
  }

  #addLane(laneId: number, label: string, openedLocally: boolean): ByteLane {
    const lane = new ByteLane(this, { laneId, label, openedLocally });
    this.#lanes[openedLocally ? 'local' : 'remote'].set(laneId, lane);
    this.#byLabel.set(label, lane);
    return lane;
  }

  #control(type: string, data: Record<string, unknown>): void {
    this.#link.sendFrame(createRemoteEnvelope(LANE_CONTROL_TOPIC, type, data));
  }

  #checkFree(label: string): void {
    this.#checkOpen(label);
    if (this.#byLabel.has(label) || this.#accepting.has(label) || this.#isOpening(label)) {
      throw new Error(`widget-remote: byte lane "${label}" is already in use on this connection`);
    }
  }

  #checkOpen(label: string): void {
    if (this.#closed || !this.#link.isOpen()) {
      throw new Error(`widget-remote: cannot use byte lane "${label}" on a closed connection`);
    }
  }

  #isOpening(label: string): boolean {
    return [...this.#opening.values()].some((wait) => wait.label === label);
  }

  #pollDrains(): void {
    this.#stopPolling ??= startTimer(DRAIN_POLL_MS, () => {
      // Must be emptied before polling again, or the assignment above would keep the timer that
      // has fired and start no new one.
      this.#stopPolling = undefined;
      const queued = this.bufferedAmount();
      // With 500 bytes buffered, a waiter with a threshold of 1000 is released, and one with 100
      // waits for another poll.
      this.#releaseDrains(({ thresholdBytes }) => queued <= thresholdBytes);
      if (this.#drains.length > 0) this.#pollDrains();
    });
  }

  #releaseDrains(isDone: (wait: DrainWait) => boolean): void {
    const done = this.#drains.filter(isDone);
    this.#drains = this.#drains.filter((wait) => !done.includes(wait));
    for (const { resolve } of done) resolve();
  }
}
