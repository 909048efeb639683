/** Lessons of the older program. */
import { FileSystem } from '../door/file-system.ts';

/** Would turn a lesson into the form that the engine reads. Nobody here knows the older format, so it converts none. */
export class LessonConverter {
  readonly FS = new FileSystem();

  /** Answers 0 once the output is written, and any other number when the lesson can't be converted. */
  convertPlexioToKdx(_unused: string, _input: string, _output: string): number {
    return 1;
  }
}
