import type { Project } from '../project.ts';
import type { FileRecord } from '../records/index.ts';
import { filesNamedBy } from './named-files.ts';

/**
 * Groups missing files by when the user needs them: those of the slide on her screen, of the next one, of the slides
 * whose thumbnails she looks at, and last all. The smallest come first in each group, so that no picture waits for a
 * video.
 */
export function groupByNeed(
  { document, slides }: Pick<Project, 'document' | 'slides'>,
  missing: readonly FileRecord[],
  thumbnails: readonly string[] = [],
): FileRecord[][] {
  if (missing.length === 0) return [];
  const all = missing.toSorted((one, other) => one.byteLength - other.byteLength);
  const next = slides.all[slides.currentIndex + 1]?.id ?? [];
  const groups = [slides.currentId, next, thumbnails].flat().map((slide) => {
    const shown = filesNamedBy([...document.objects(slide), slides.recordingOf(slide) ?? []]);
    return all.filter(({ id }) => shown.has(id));
  });
  return [...groups, all];
}
