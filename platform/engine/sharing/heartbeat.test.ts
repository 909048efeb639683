import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { Heartbeat } from './heartbeat.ts';

beforeEach(() => void vi.useFakeTimers());
afterEach(() => void vi.useRealTimers());

interface Line {
  /** Characters per second that reach the room. */
  speed?: number;
  /** Length of a message that is sent at the start (characters). */
  sent?: number;
  isBusy?: boolean;
  patience?: number;
}

/** Returns after how many seconds the connection counts as lost; undefined if it never does within ten minutes. */
function lostAfter({ speed = 0, sent = 0, isBusy = false, patience = 1 }: Line): number | undefined {
  let lost: number | undefined;
  let seconds = 0;
  const pings: number[] = [];
  const heartbeat = new Heartbeat({
    ping: (before) => pings.push(before),
    isBusy: () => isBusy,
    patience,
    lost: () => {
      lost = seconds;
    },
  });
  heartbeat.addSent(sent);
  for (seconds = 1; seconds <= 600 && lost === undefined; seconds++) {
    vi.advanceTimersByTime(1000);
    while (speed > 0 && pings.length > 0 && pings[0]! <= speed * seconds) heartbeat.hear(pings.shift());
  }
  heartbeat.stop();
  return lost;
}

test.each<[string, Line, number | undefined]>([
  ['a silent line is lost after some 15 seconds', {}, 15],
  ['a quick line is never lost', { speed: 1e6 }, undefined],
  ['a slow line has time for a large message', { speed: 25_000, sent: 5_000_000 }, undefined],
  ['a line that stops during a large message is lost later', { sent: 1_000_000 }, 65],
  ['a line that carries a file has more time', { isBusy: true }, 68],
  ['after a loss the next connection has more time', { patience: 2 }, 28],
])('%s', (_, line, seconds) => expect(lostAfter(line)).toBe(seconds));
