import type { Remover } from '#common';
import { enumeration, Handle } from '../door/handle.ts';
import { RecordingStatus } from '../vocabulary.ts';
import type { Playhead } from './track-editor.ts';

/** Records what happens on a slide with the voice, and plays it. */
export class Recording extends Handle implements Playhead {
  readonly currentFrameIndex = 0;
  readonly state = enumeration<RecordingStatus>(RecordingStatus.Pause);

  subscribe(_listener: () => void): Remover {
    return () => {};
  }
}
