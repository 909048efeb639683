import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { connectCalls, type MessageEndpoint } from './calls.ts';
import { drawingTimeout, inWorker, Remote, RemoteError } from './remote.ts';

beforeEach(() => void vi.useFakeTimers());
afterEach(() => void vi.useRealTimers());

/** A worker that never answers again after a call of `hang`. */
function makePlace() {
  let isStuck = false;
  const [near, far]: [MessageEndpoint, MessageEndpoint] = [
    { postMessage: (data) => queueMicrotask(() => far.onmessage?.({ data } as MessageEvent)), onmessage: null },
    { postMessage: (data) => queueMicrotask(() => near.onmessage?.({ data } as MessageEvent)), onmessage: null },
  ];
  connectCalls(far, {
    hang: () => {
      isStuck = true;
      return new Promise(() => {});
    },
    double: (value: number) => (isStuck ? new Promise(() => {}) : 2 * value),
  });
  return { talk: near, end: vi.fn() };
}

test('a call that blocks its worker fails, and the waiting calls are answered by a new worker', async () => {
  vi.stubGlobal('ImageBitmap', class {});
  const places: ReturnType<typeof makePlace>[] = [];
  const remote = new Remote<{ hang: () => void; double: (value: number) => number }>(async () => {
    places.push(makePlace());
    return places.at(-1)!;
  });
  const stuck = remote.call('hang', undefined as never).catch((error) => error);
  await vi.advanceTimersByTimeAsync(1000);
  const behind = remote.call('double', 21);
  await vi.advanceTimersByTimeAsync(30_000);
  expect(await stuck).toBeInstanceOf(RemoteError);
  expect(await behind).toBe(42);
  expect(places.map(({ end }) => end.mock.calls.length)).toEqual([1, 0]);
});

test.each([
  ['as soon as it arrives', 3, 42, undefined],
  ['until the time is over', 99, 'RemoteError', undefined],
  ['also after an hour, if it draws the board', 1900, 42, drawingTimeout],
])('a worker whose script can’t be loaded is started again, %s', async (_, arrivesAt, expected, timeout) => {
  vi.stubGlobal('ImageBitmap', class {});
  let started = 0;
  const start = async () => {
    started += 1;
    const { talk, end } = makePlace();
    const worker = { ...talk, terminate: end } as unknown as Worker;
    if (started === arrivesAt) return inWorker(Object.assign(talk, { terminate: end }) as unknown as Worker);
    queueMicrotask(() => worker.onerror?.(new Event('error') as ErrorEvent));
    return inWorker(Object.assign(worker, { postMessage: () => {} }));
  };
  const remote = new Remote<{ hang: () => void; double: (value: number) => number }>(start, {}, timeout);
  const answer = remote.call('double', 21).catch(({ name }) => name);
  await vi.advanceTimersByTimeAsync(timeout ? 4_000_000 : 40_000);
  expect(await answer).toBe(expected);
});
