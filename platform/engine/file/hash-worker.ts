/// <reference lib="webworker" />
import { converse, type Talk } from '../remote/calls.ts';
import { sumPart } from './crc32.ts';
import { mixPart } from './md5.ts';

const calls = { mixPart, sumPart };

export type HashCalls = typeof calls;

converse(globalThis as unknown as Talk, calls);
