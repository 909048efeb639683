/// <reference lib="webworker" />
import { connectCalls, type MessageEndpoint } from '../remote/calls.ts';
import { sumPart } from './crc32.ts';
import { mixPart } from './md5.ts';

const calls = { mixPart, sumPart };

export type HashCalls = typeof calls;

connectCalls(globalThis as unknown as MessageEndpoint, calls);
