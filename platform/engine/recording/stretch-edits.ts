import type { Change, RecordedEvent, RecordingRecord } from '../records/index.ts';
import { removeEvent } from './edits.ts';
import type { Stretch, StretchPart } from './stretches.ts';

/** Removes what happened to one object in a stretch. Other changes of the same events stay. */
export function removeStretch(recording: RecordingRecord, { parts }: Stretch): Change[] {
  return parts.flatMap(({ recorded: { key }, ids }) => {
    const event = recording.events[key];
    if (!event) return [];
    const changes = event.changes.filter((change) => !ids.has(change.type === 'put' ? change.record.id : change.id));
    const { player, ...others } = event;
    const isOwnPlayer = player && ids.has(player.id);
    if (changes.length === 0 && (!player || isOwnPlayer)) return removeEvent(recording, key);
    const value: RecordedEvent = { ...others, changes, ...(player && !isOwnPlayer && { player }) };
    return { type: 'entry', id: recording.id, field: 'events', key, value };
  });
}

/** Splits a stretch between two of its events, so never within a stroke. */
export function splitStretch(recording: RecordingRecord, { object, parts }: Stretch, frame: number): Change[] {
  const first = parts.find((part) => part.frame >= frame);
  return !first || first === parts[0] ? [] : changeStretch(recording, object, first, { isSplit: true });
}

/** Stores further values for the stretch that begins with an event. */
export function changeStretch(
  { id, events, timings }: RecordingRecord,
  object: string,
  { recorded: { key } }: StretchPart,
  values: object,
): Change[] {
  const event = events[key];
  if (!event) return [];
  const { frame, duration, stretches = {} } = timings?.[key] ?? { ...event, stretches: undefined };
  const stretch = { ...stretches[object], ...values };
  const value = { frame, ...(duration !== undefined && { duration }), stretches: { ...stretches, [object]: stretch } };
  return [{ type: 'entry', id, field: 'timings', key, value }];
}
