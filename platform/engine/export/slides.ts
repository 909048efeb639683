import type { Project } from '../project.ts';

export interface ExportOptions {
  /** Told after each slide. */
  readonly onProgress?: (done: number, count: number) => void;
  /** Whoever stops an export gets an `AbortError`. */
  readonly signal?: AbortSignal;
}

/** Makes something of each slide in turn. Between two of them the page goes on. */
export async function eachSlide<Result>(
  project: Project,
  { onProgress, signal }: ExportOptions,
  make: (slide: string) => Promise<Result>,
): Promise<Result[]> {
  const slides = project.slides.all.map(({ id }) => id);
  const results: Result[] = [];
  onProgress?.(0, slides.length);
  for (const slide of slides) {
    signal?.throwIfAborted();
    results.push(await make(slide));
    onProgress?.(results.length, slides.length);
    await new Promise((resolve) => setTimeout(resolve));
  }
  signal?.throwIfAborted();
  return results;
}
