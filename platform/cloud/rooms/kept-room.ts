import { existsSync, mkdirSync, readFileSync } from 'node:fs';
import { join } from 'node:path';
import { maxAbsence } from '#common';
import { replaceFile } from '#common/node';
import { passLifetime } from './pass.ts';

/** Describes a room for a restart of the cloud. The steps of its board are kept beside this. */
export interface KeptRoom {
  /** Identifies the memory of the room. It outlives the restart, so that pages get only what they lack. */
  readonly memory: string;
  readonly ownerAccount: string | undefined;
  /** When the owner was there last (milliseconds since 1970). */
  readonly ownerSeen: number;
  /** When she was there or somebody drew last. */
  readonly usedAt: number;
  /** Length of its board (characters). */
  readonly length: number;
}

const name = 'room.json';

/** Whether the sharing ends, because nobody has drawn for long while the owner was away. */
export function isUnused({ usedAt }: Pick<KeptRoom, 'usedAt'>): boolean {
  return Date.now() - usedAt >= passLifetime;
}

/** Whether the room still waits for its owner. Without an account, she has only as long as the sharing goes on. */
export function isAwaitingOwner(room: KeptRoom): boolean {
  return room.ownerAccount === undefined ? !isUnused(room) : Date.now() < room.ownerSeen + maxAbsence;
}

/** Returns the code of the room to forget if too much waits: the first one of the owner whose boards are longest. */
export function firstToForget(kept: ReadonlyMap<string, KeptRoom>): string | undefined {
  const lengths = new Map<string | undefined, number>();
  for (const { ownerAccount, length } of kept.values()) {
    lengths.set(ownerAccount, (lengths.get(ownerAccount) ?? 0) + length);
  }
  const most = Math.max(...lengths.values());
  return [...kept].find(([, { ownerAccount }]) => lengths.get(ownerAccount) === most)?.[0];
}

export function keepRoom(folder: string, room: KeptRoom): void {
  mkdirSync(folder, { recursive: true, mode: 0o700 });
  replaceFile(join(folder, name), JSON.stringify(room));
}

/** Returns undefined if there is nothing to keep, because the room's board was never there. */
export function readKeptRoom(folder: string): KeptRoom | undefined {
  const path = join(folder, name);
  return existsSync(path) ? JSON.parse(readFileSync(path, 'utf8')) : undefined;
}
