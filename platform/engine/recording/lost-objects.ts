import type { RecordedEvent, RecordingRecord } from '../records/index.ts';

/**
 * Ids of the objects that were drawn in a recording and that its remaining events don't contain any more. Objects that
 * were on the slide before the recording began aren't among them.
 */
export function lostObjects({ events }: RecordingRecord, left: RecordingRecord['events']): string[] {
  const all = Object.values(events);
  const kept = new Set([...Object.values(left), ...all.filter(({ isGiven }) => isGiven)].flatMap(idsPutBy));
  return [...new Set(all.flatMap(idsPutBy))].filter((id) => !kept.has(id));
}

function idsPutBy({ changes }: RecordedEvent): string[] {
  return changes.flatMap((change) => (change.type === 'put' ? change.record.id : []));
}
