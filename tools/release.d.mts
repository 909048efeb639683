import type { KeyObject } from 'node:crypto';

export function releaseKey(): KeyObject;
export function publicHalf(key: KeyObject): string;
export function release(build: string, options?: { feed?: string; key?: KeyObject }): string;
