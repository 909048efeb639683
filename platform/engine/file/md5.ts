import type { FileHash } from '../records/index.ts';
import { piecesOf } from './pieces.ts';

/** The constants of MD5: a sine for each step, and by how many bits a word is rotated. */
const sines = Int32Array.from({ length: 64 }, (_, at) => Math.floor(2 ** 32 * Math.abs(Math.sin(at + 1))));
const turns = Int32Array.of(7, 12, 17, 22, 5, 9, 14, 20, 4, 11, 16, 23, 6, 10, 15, 21);

/** The MD5 of some bytes, as 32 digits in lower case. It only names files: never use it for security. */
export function md5(bytes: Uint8Array): FileHash {
  const state = beginMd5();
  const rest = bytes.length % 64;
  mixAll(state, bytes.subarray(0, bytes.length - rest));
  return endMd5(state, bytes.subarray(bytes.length - rest), bytes.length);
}

/** Size of the pieces in which a file is read (bytes). Each read takes time to start. */
const pieceLength = 2 ** 23;

/** The state between two parts of a file. */
export type Md5State = Int32Array;

export function beginMd5(): Md5State {
  return Int32Array.of(0x67452301, 0xefcdab89, 0x98badcfe, 0x10325476);
}

/** Adds the next part of a file. Its length must be a multiple of 64. */
export async function mixPart({ state, part }: { state: Md5State; part: Blob }): Promise<Md5State> {
  const next = state.slice();
  for await (const piece of piecesOf(part, pieceLength)) mixAll(next, piece);
  return next;
}

/** Returns the hash. The last, incomplete block is followed by a single bit and the total length in bits. */
export function endMd5(state: Md5State, rest: Uint8Array, length: number): FileHash {
  const last = new Uint8Array(rest.length < 56 ? 64 : 128);
  last.set(rest);
  last[rest.length] = 0x80;
  const view = new DataView(last.buffer);
  view.setUint32(last.length - 8, (length * 8) >>> 0, true);
  view.setUint32(last.length - 4, Math.floor(length / 2 ** 29), true);
  mixAll(state, last);

  const digest = new DataView(new ArrayBuffer(16));
  for (const [at, word] of state.entries()) digest.setInt32(4 * at, word, true);
  return Array.from(new Uint8Array(digest.buffer), (byte) => byte.toString(16).padStart(2, '0')).join('');
}

function mixAll(state: Int32Array, bytes: Uint8Array): void {
  const view = new DataView(bytes.buffer, bytes.byteOffset, bytes.byteLength);
  for (let at = 0; at < bytes.length; at += 64) mix(state, view, at);
}

const words = new Int32Array(16);

/** Adds one block of 64 bytes. Each round has a loop of its own: branches within one would take three times as long. */
function mix(state: Int32Array, view: DataView, from: number): void {
  for (let word = 0; word < 16; word++) words[word] = view.getInt32(from + 4 * word, true);
  let a = state[0]!;
  let b = state[1]!;
  let c = state[2]!;
  let d = state[3]!;
  let mixed = 0;
  for (let step = 0; step < 16; step++) {
    mixed = (a + ((b & c) | (~b & d)) + sines[step]! + words[step]!) | 0;
    a = d;
    d = c;
    c = b;
    b = (b + ((mixed << turns[step & 3]!) | (mixed >>> (32 - turns[step & 3]!)))) | 0;
  }
  for (let step = 16; step < 32; step++) {
    mixed = (a + ((d & b) | (~d & c)) + sines[step]! + words[(5 * step + 1) & 15]!) | 0;
    a = d;
    d = c;
    c = b;
    b = (b + ((mixed << turns[4 + (step & 3)]!) | (mixed >>> (32 - turns[4 + (step & 3)]!)))) | 0;
  }
  for (let step = 32; step < 48; step++) {
    mixed = (a + (b ^ c ^ d) + sines[step]! + words[(3 * step + 5) & 15]!) | 0;
    a = d;
    d = c;
    c = b;
    b = (b + ((mixed << turns[8 + (step & 3)]!) | (mixed >>> (32 - turns[8 + (step & 3)]!)))) | 0;
  }
  for (let step = 48; step < 64; step++) {
    mixed = (a + (c ^ (b | ~d)) + sines[step]! + words[(7 * step) & 15]!) | 0;
    a = d;
    d = c;
    c = b;
    b = (b + ((mixed << turns[12 + (step & 3)]!) | (mixed >>> (32 - turns[12 + (step & 3)]!)))) | 0;
  }
  state[0]! += a;
  state[1]! += b;
  state[2]! += c;
  state[3]! += d;
}
