import {
  type Change,
  type RecordedEvent,
  type RecordedTiming,
  type RecordingRecord,
  recordingId,
} from '../records/index.ts';

/**
 * Copies a recording to another slide. `ids` has the new ids of the objects that were copied with it. Objects that are
 * only in the recording get new ids as well, because an edit of the copy must never reach those of the original.
 */
export function copyRecording(
  recording: RecordingRecord,
  slide: string,
  ids: ReadonlyMap<string, string>,
): RecordingRecord {
  const known = new Map([...ids, [recording.slide, slide]]);
  const newId = (id: string): string => {
    const copied = known.get(id) ?? crypto.randomUUID();
    known.set(id, copied);
    return copied;
  };
  const copyChange = (change: Change): Change => {
    if (change.type === 'put') {
      const { id, group } = change.record as { id: string; group?: string };
      const record = { ...change.record, id: newId(id), slide, ...(group && { group: newId(group) }) };
      return { type: 'put', record };
    }
    const isGroup = change.type === 'set' && change.field === 'group' && typeof change.value === 'string';
    return { ...change, id: newId(change.id), ...(isGroup && { value: newId(change.value as string) }) };
  };
  const copyEvent = (event: RecordedEvent): RecordedEvent => ({
    ...event,
    changes: event.changes.map(copyChange),
    ...(event.player && { player: { ...event.player, id: newId(event.player.id) } }),
  });
  const copyTiming = (timing: RecordedTiming): RecordedTiming => ({
    ...timing,
    ...(timing.stretches && { stretches: mapEntries(timing.stretches, (stretch) => stretch, newId) }),
  });
  const { timings } = recording;
  return {
    ...recording,
    id: recordingId(slide),
    slide,
    events: mapEntries(recording.events, copyEvent),
    ...(timings && { timings: mapEntries(timings, copyTiming) }),
  };
}

function mapEntries<Value>(
  entries: Readonly<Record<string, Value>>,
  change: (value: Value) => Value,
  rename = (key: string) => key,
): Record<string, Value> {
  return Object.fromEntries(Object.entries(entries).map(([key, value]) => [rename(key), change(value)]));
}
