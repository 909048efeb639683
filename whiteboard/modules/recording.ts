import type { ProjectContext } from '../project-context.ts';
import { initialStateOf, moduleOf } from './domain-module.ts';
import type { StateOf } from './fields.ts';

const fields = {};

export type RecordingState = StateOf<typeof fields>;
export const defaultRecordingState: Readonly<RecordingState> = initialStateOf(fields);

const RecordingFields = moduleOf<ProjectContext, typeof fields>(fields, {});

/** Records what happens on a slide, and plays it. */
export class RecordingModule extends RecordingFields {
  readonly currentFrameIndex: number = 0;
  readonly framesCount: number = 0;
  readonly state: number = 0;

  async seekToFrame(_frame: number): Promise<void> {}

  startSeeking(): void {}

  endSeeking(): void {}

  getMaxFrameIndexInRecordingLimit(): number {
    return 0;
  }
}
