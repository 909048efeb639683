import type { Project } from '../project.ts';
import { Handle } from './handle.ts';
import { defaultEngineBackground, type EngineBackground } from './renderer.ts';

export interface EngineSlide {
  id: string;
  hasRecording: boolean;
  recordingDuration: number;
}

/** The slides of a project. There is one as yet. */
export class Slides extends Handle {
  readonly currentIndex = 0;
  readonly defaultBackground: EngineBackground = defaultEngineBackground;
  readonly currentSlideBackground: EngineBackground = defaultEngineBackground;
  readonly #project: Project;

  constructor(project: Project) {
    super();
    this.#project = project;
  }

  get all(): EngineSlide[] {
    return this.#project.document.slides.map(({ id }) => ({ id, hasRecording: false, recordingDuration: 0 }));
  }

  get count(): number {
    return this.#project.document.slides.length;
  }

  get currentId(): string {
    return this.#project.slideId;
  }

  /** Whether ink is left to see: an object without any is no longer in the document. */
  hasVisibleDrawingAnnotations(id: string): boolean {
    return this.#project.document.slide(id)?.objects.some(({ kind }) => kind === 'ink') ?? false;
  }
}
