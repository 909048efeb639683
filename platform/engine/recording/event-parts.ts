import type { Movement } from '../movement.ts';
import type { Change, RecordedEvent } from '../records/index.ts';

/**
 * Splits one step on the board into events. Each stroke, and each object that an eraser touched, gets an event that
 * plays gradually; all other changes happen at once at the end. `frameAt` converts a time of `performance.now()` into a
 * frame. Events end in the order of their steps.
 */
export function eventParts(
  changes: readonly Change[],
  movement: Movement | undefined,
  now: number,
  frameAt: (time: number) => number,
): RecordedEvent[] {
  const end = frameAt(now);
  if (changes.length === 0) return [];
  if (!movement) return [{ frame: end, changes }];
  const { began, carried, wiped } = movement;
  const frame = frameAt(began);
  if (carried) {
    const way: number[] = [];
    for (let at = 0; at < carried.length; at += 7) {
      way.push(frameAt(carried[at]!) - frame, ...carried.slice(at + 1, at + 7).map(rounded));
    }
    return [{ frame, duration: end - frame, changes, way }];
  }
  const parts: RecordedEvent[] = [];
  const atOnce: Change[] = [];
  for (const change of changes) {
    const times = change.type === 'entry' && change.field === 'wipes' ? wiped?.get(change.id) : undefined;
    if (times) {
      const first = frameAt(times[0]!);
      const pace = times.map((time) => frameAt(time) - first);
      parts.push({ frame: first, duration: end - first, changes: [change], pace });
    } else if (!wiped && change.type === 'put' && change.record.kind === 'stroke') {
      parts.push({ frame, duration: end - frame, changes: [change] });
    } else atOnce.push(change);
  }
  return atOnce.length > 0 ? [...parts, { frame: end, changes: atOnce }] : parts;
}

function rounded(value: number): number {
  return Math.round(value * 1e4) / 1e4;
}
