/*
 * Checks the byte format of lane frames, and how two LaneMultiplexer instances open, accept, use
 * and close lanes between them. The ends share one in-memory queue that stands for the link. A
 * test starts operations on one or both ends, calls flush to deliver what they sent, and then
 * looks at the settled promises. Promises that depend on the other end must therefore not be
 * awaited before flush, or the test hangs. Tests about waiting use fake timers, which are reset
 * after each test.
 */
import { afterEach, expect, test, vi } from 'vitest';
import { decodeLaneFrame, encodeLaneFrame } from './lane-frame.ts';
import { LaneMultiplexer } from './lane-multiplexer.ts';

afterEach(() => {
  vi.useRealTimers();
});

/** Creates the lanes of both ends of one link, which delivers messages at once or on request. */
function createEnds() {
  vi.spyOn(console, 'warn').mockImplementation(() => {});
  // Messages of both directions wait here in sending order, so both ends can act before either
  // hears from the other.
  const onWire: (() => void)[] = [];
  const link = { open: true, queued: 0 };
  const ends: LaneMultiplexer[] = [0, 1].map(
    (end) =>
      new LaneMultiplexer({
        maxPayloadBytes: 1 << 23,
        isOpen: () => link.open,
        bufferedAmount: () => link.queued,
        sendFrame: (frame) => onWire.push(() => ends[1 - end]?.handleControlFrame(frame)),
        sendBytes: (bytes) =>
          onWire.push(() => {
            // Bytes pass through the real encoding on their way, and a frame that can't be decoded
            // is dropped.
            const frame = decodeLaneFrame(bytes);
            if (frame) ends[1 - end]?.handleLaneFrame(frame);
          }),
      }),
  );
  // The loop also delivers replies that are queued while it runs. The await then gives promise
  // callbacks a turn.
  const flush = async () => {
    while (onWire.length > 0) onWire.shift()?.();
    await Promise.resolve();
  };
  return { near: ends[0] as LaneMultiplexer, far: ends[1] as LaneMultiplexer, link, flush };
}

test.each([
  ['unknown flags', [1, 2, 0, 0, 0, 1], undefined],
  ['another version', [2, 0, 0, 0, 0, 1], undefined],
  ['a truncated header', [1, 0, 0, 0, 0], undefined],
  ['an empty message', [1, 1, 1, 0, 0, 2], { laneId: 0x1000002, openedBySender: true, payload: new Uint8Array() }],
])('decoding a lane frame with %s', (_, bytes, expected) => {
  // The header has a version byte, a flags byte and a four-byte lane number, highest byte first:
  // 1, 0, 0, 2 gives 0x1000002. Flag 1 means that the sender opened the lane.
  expect(decodeLaneFrame(Uint8Array.from(bytes))).toEqual(expected);
  if (expected) expect([...encodeLaneFrame(expected)]).toEqual(bytes);
});

test('both ends can open a lane with the same number, and each message reaches its own lane', async () => {
  const { near, far, flush } = createEnds();
  const opened = Promise.all([near.openLane('a'), far.openLane('b')]);
  await flush();
  const [a, b] = await opened;
  // Each end counts its own lanes, so equal numbers are normal. What tells the two lanes apart is
  // which end opened them.
  expect([a.laneId, b.laneId]).toEqual([1, 1]);
  await expect(far.openLane('a')).rejects.toThrow('byte lane "a" was already opened by the peer');
  const [farA, nearB] = [await far.acceptLane('a'), await near.acceptLane('b')];
  const heard: string[] = [];
  for (const [name, lane] of Object.entries({ a, b, farA, nearB })) {
    lane.onMessage((bytes) => heard.push(`${name} ${bytes}`));
  }
  a.send(Uint8Array.of(1));
  farA.send(Uint8Array.of(2));
  b.send(Uint8Array.of(3));
  nearB.send(Uint8Array.of(4));
  await flush();
  expect(heard).toEqual(['farA 1', 'a 2', 'nearB 3', 'b 4']);
});

test('if both ends open a lane with the same label at once, both lanes are refused', async () => {
  const { near, far, flush } = createEnds();
  // Neither end has heard of the other's lane yet, because nothing is delivered before the flush.
  const opened = Promise.allSettled([near.openLane('a'), far.openLane('a')]);
  await flush();
  const refused = { status: 'rejected', reason: new Error('widget-remote: the peer refused byte lane "a"') };
  expect(await opened).toEqual([refused, refused]);
});

test('at most 16 lanes can wait to be accepted', async () => {
  const { near, far, flush } = createEnds();
  // This label is expected before its lane arrives, so the lane doesn't take one of the 16 waiting
  // places.
  const awaited = far.acceptLane('awaited');
  const labels = Array.from({ length: 17 }, (_, index) => `lane-${index}`);
  const opened = Promise.allSettled([...labels, 'awaited'].map((label) => near.openLane(label)));
  await flush();
  const refused = (await opened).flatMap(({ status }, index) => (status === 'rejected' ? [index] : []));
  // Indexes 0 to 15 fill the waiting places and 16 is refused. Index 17 is "awaited", which still
  // gets through.
  expect(refused).toEqual([16]);
  expect((await awaited).label).toBe('awaited');
});

test('waiting to accept a lane ends on abort, timeout or a closed connection', async () => {
  vi.useFakeTimers();
  const { near } = createEnds();
  const abort = new AbortController();
  const waits = Promise.allSettled([
    near.acceptLane('aborted', { signal: abort.signal }),
    near.acceptLane('late', { timeoutMs: 5 }),
    near.acceptLane('lost', { timeoutMs: Number.POSITIVE_INFINITY }),
    near.openLane('opening'),
  ]);
  abort.abort();
  // This passes the 5 ms limit of "late", while "lost" and "opening" must still be pending when
  // the connection is torn down.
  await vi.advanceTimersByTimeAsync(9000);
  near.tearDown();
  expect((await waits).map((wait) => wait.status === 'rejected' && wait.reason.message)).toEqual([
    'widget-remote: byte lane "aborted" accept aborted',
    'widget-remote: timed out waiting for byte lane "late" to arrive',
    'widget-remote: connection closed while waiting for byte lane "lost"',
    'widget-remote: connection closed while opening byte lane "opening"',
  ]);
  await expect(near.openLane('a')).rejects.toThrow('cannot use byte lane "a" on a closed connection');
});

test("a sender can wait until the link's queue is short enough", async () => {
  vi.useFakeTimers();
  const { near, link, flush } = createEnds();
  const opened = near.openLane('a');
  await flush();
  const lane = await opened;
  link.queued = 100;
  const released: string[] = [];
  void lane.whenBufferedAmountLow(50).then(() => released.push('low'));
  void lane.whenBufferedAmountLow(0).then(() => released.push('closed'));
  await vi.advanceTimersByTimeAsync(100);
  expect(released).toEqual([]);
  // The limit is inclusive: a queue of exactly 50 releases the sender that waits for 50.
  link.queued = 50;
  await vi.advanceTimersByTimeAsync(8);
  expect(released).toEqual(['low']);
  // Closing the lane ends the other wait, although the queue never reached 0.
  lane.close();
  await vi.advanceTimersByTimeAsync(0);
  expect(released).toEqual(['low', 'closed']);

  const late = vi.fn();
  // The handler is added after the lane has closed and removed at once, and must still be called
  // exactly once.
  lane.onClose(late)();
  await vi.advanceTimersByTimeAsync(0);
  expect(late).toHaveBeenCalledOnce();
});
