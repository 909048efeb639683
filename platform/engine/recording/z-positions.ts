import type { Change, RecordingRecord } from '../records/index.ts';
import { changeSound } from './edits.ts';
import { changeStretch } from './stretch-edits.ts';
import type { AudioSubtrack, CanvasSubtrack } from './subtracks.ts';

/** Moves a subtrack to another row. */
export function moveTo(
  recording: RecordingRecord,
  subtrack: CanvasSubtrack | AudioSubtrack,
  zPosition: number,
): Change[] {
  if ('stretch' in subtrack) {
    const { object, parts } = subtrack.stretch;
    return changeStretch(recording, object, parts[0]!, { zPosition });
  }
  return changeSound(recording, subtrack.sound, { zPosition });
}
