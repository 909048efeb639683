import { isBundle, type OscPacket } from './osc.ts';

/** A contact that the touch server reports. Its position is a share of the window's inner size. */
export interface TuioCursor {
  tuioId: number;
  screenNormalizedX: number;
  screenNormalizedY: number;
  contactWidth: number;
  contactHeight: number;
  isEraser: boolean;
  isPen: boolean;
  pressure: number;
}

export interface TuioFrame {
  timestamp: { seconds: number; fractions: number };
  frameId: number;
  source: string;
  /** The ids of all current contacts. */
  alive: number[];
  /** New and changed contacts. */
  cursors: TuioCursor[];
}

type Argument = number | string;

/** Throws if any element is invalid. */
export function parseTuioBundle(packet: OscPacket): TuioFrame {
  if (!isBundle(packet) || packet.elements.length === 0) throw new Error('Invalid TUIO bundle');
  const frame: TuioFrame = { timestamp: packet.timestamp, frameId: 0, source: '', alive: [], cursors: [] };
  for (const element of packet.elements) {
    const args = isBundle(element) || element.address !== '/tuio/2Dcur' ? [] : element.args;
    const take = commands.get(args[0] ?? '');
    if (!take) throw new Error('Invalid TUIO element');
    take(frame, args);
  }
  return frame;
}

const commands = new Map<Argument, (frame: TuioFrame, args: Argument[]) => void>([
  [
    'source',
    (frame, [, source = '']) => {
      frame.source = String(source);
    },
  ],
  [
    'alive',
    (frame, [, ...ids]) => {
      frame.alive = ids.map(Number);
    },
  ],
  ['set', (frame, args) => void frame.cursors.push(parseTuioCursor(args))],
  [
    'fseq',
    (frame, [, id = -1]) => {
      frame.frameId = Number(id);
    },
  ],
]);

/** Reads the standard's arguments, followed by the contact's size, type and pressure. */
export function parseTuioCursor(args: readonly Argument[]): TuioCursor {
  const [, id, x, y, , , , width, height, type, pressure] = args as (number | undefined)[];
  const isEraser = type === 3;
  return {
    tuioId: id ?? -1,
    screenNormalizedX: x ?? 0,
    screenNormalizedY: y ?? 0,
    contactWidth: sizeOf(width),
    contactHeight: sizeOf(height),
    isEraser,
    isPen: isEraser || type === 2,
    pressure: pressure ?? 0.5,
  };
}

function sizeOf(size: number | undefined): number {
  return size === undefined ? 1 : Math.round(size * 0.1 * Math.min(window.devicePixelRatio || 1, 1));
}
