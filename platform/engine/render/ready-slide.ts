import { type Box, unite } from '../boxes.ts';
import type { Project } from '../project.ts';
import type { SlideDrawing } from './draw-slide.ts';

/** A slide that is drawn only once, as soon as everything that it shows is there. */
export async function readySlide(project: Project, slide: string): Promise<SlideDrawing> {
  const { slides, pictures, record } = project;
  const { items } = project.sceneOf(slide);
  await Promise.all(items.map(({ kind, record: object }) => kind.ready?.(object)));
  const { width, height } = record.size;
  return {
    // Meanwhile somebody may have drawn on it.
    scene: project.sceneOf(slide),
    background: slides.backgroundOf(slide),
    size: record.size,
    part: { left: 0, top: 0, right: width, bottom: height },
    pictures,
  };
}

/** The part of a slide that has everything on it: hands draw beyond its edges. */
export function wholeOf({ scene, part }: SlideDrawing): Box {
  return scene.items.filter(({ isSeen }) => isSeen).reduce((whole, { bounds }) => unite(whole, bounds), part);
}
