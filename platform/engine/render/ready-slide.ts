import { type Box, unionBox } from '../boxes.ts';
import type { Project } from '../project.ts';
import type { SlideDrawing } from './draw-slide.ts';
import type { Item } from './item.ts';

/** Loads everything that a slide shows, for drawing it only once. */
export async function readySlide(project: Project, slide: string): Promise<SlideDrawing> {
  const { slides, pictures, record } = project;
  const { items } = project.sceneOf(slide);
  await Promise.all(items.map(readyItem));
  const { width, height } = record.size;
  return {
    // The slide may have changed while loading.
    scene: project.sceneOf(slide),
    background: slides.backgroundOf(slide),
    size: record.size,
    part: { left: 0, top: 0, right: width, bottom: height },
    pictures,
  };
}

async function readyItem(item: Item): Promise<void> {
  await item.kind.ready?.(item.record);
  for (let coming = item.comingRemains; coming; coming = item.comingRemains) await coming;
}

/** The part of a slide that contains all its objects, including those beyond its edges. */
export function wholeOf({ scene, part }: SlideDrawing): Box {
  return scene.items.filter(({ isSeen }) => isSeen).reduce((whole, { bounds }) => unionBox(whole, bounds), part);
}
