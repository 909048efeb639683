/** Conversion of lessons from the older program. */
import { FileSystem } from '../api/file-system.ts';

/** Can't convert any lesson yet: the older format is unknown. */
export class LessonConverter {
  readonly FS = new FileSystem();

  /** Returns 0 once the output is written, and any other number when the lesson can't be converted. */
  convertPlexioToKdx(_unused: string, _input: string, _output: string): number {
    return 1;
  }
}
