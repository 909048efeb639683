/// <reference lib="webworker" />
import { converse, type Talk } from '../remote/calls.ts';
import { mixPart } from './md5.ts';

const calls = { mixPart };

export type Md5Calls = typeof calls;

converse(globalThis as unknown as Talk, calls);
