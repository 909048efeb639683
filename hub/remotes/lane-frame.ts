export const MAX_LANE_FRAME_BYTES = 65_536;
export const LANE_HEADER_BYTES = 6;

const VERSION = 1;
const OPENED_BY_SENDER = 1;

/** One binary message of a link: bytes for one of its lanes. */
export interface LaneFrame {
  laneId: number;
  /** Both ends number their lanes from 1, so the number alone doesn't identify a lane. */
  openedBySender: boolean;
  payload: Uint8Array;
}

export function encodeLaneFrame({ laneId, openedBySender, payload }: LaneFrame): Uint8Array {
  const bytes = new Uint8Array(LANE_HEADER_BYTES + payload.length);
  bytes[0] = VERSION;
  bytes[1] = openedBySender ? OPENED_BY_SENDER : 0;
  new DataView(bytes.buffer).setUint32(2, laneId);
  bytes.set(payload, LANE_HEADER_BYTES);
  return bytes;
}

/** Parses a binary message; undefined if it isn't a lane frame. The payload is a view of the given bytes. */
export function decodeLaneFrame(bytes: Uint8Array): LaneFrame | undefined {
  const flags = bytes[1] ?? 0;
  if (bytes.length < LANE_HEADER_BYTES || bytes[0] !== VERSION || (flags & ~OPENED_BY_SENDER) !== 0) return undefined;
  return {
    laneId: new DataView(bytes.buffer, bytes.byteOffset).getUint32(2),
    openedBySender: flags === OPENED_BY_SENDER,
    payload: bytes.subarray(LANE_HEADER_BYTES),
  };
}
