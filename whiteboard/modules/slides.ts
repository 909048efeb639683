import { NotificationDomain, SlidesNotification } from '#platform/engine';
import type { ProjectContext } from '../project-context.ts';
import { initialStateOf, moduleOf } from './domain-module.ts';
import { type Field, fieldsOf, type StateOf } from './fields.ts';
import { defaultSlideBackground, fromEngineBackground, type SlideBackground } from './slide-background.ts';

const { mirror } = fieldsOf((context: ProjectContext) => context.slides);

function background(name: 'defaultBackground' | 'currentSlideBackground'): Field<ProjectContext, SlideBackground> {
  return {
    read: ({ slides }) => fromEngineBackground(slides[name]),
    fallback: defaultSlideBackground,
    initial: defaultSlideBackground,
  };
}

const fields = {
  all: mirror('all', []),
  count: mirror('count', 0),
  currentId: mirror('currentId', ''),
  currentIndex: mirror('currentIndex', 0),
  defaultBackground: background('defaultBackground'),
  currentSlideBackground: background('currentSlideBackground'),
};

export type SlidesState = StateOf<typeof fields>;
export const defaultSlidesState: Readonly<SlidesState> = initialStateOf(fields);

const SlidesFields = moduleOf<ProjectContext, typeof fields>(fields, {
  [NotificationDomain.Slides]: {
    [SlidesNotification.DidChangeSlides]: ['all', 'count'],
    [SlidesNotification.DidChangeSlidesCount]: ['count'],
    [SlidesNotification.DidChangeCurrentSlideId]: ['currentId'],
    [SlidesNotification.DidChangeCurrentSlideIndex]: ['currentIndex'],
    [SlidesNotification.DidChangeDefaultBackground]: ['defaultBackground'],
    [SlidesNotification.DidChangeCurrentSlideBackground]: ['currentSlideBackground'],
  },
});

/** The slides of the project, and whether ink is to be seen on one. */
export class SlidesModule extends SlidesFields {
  hasVisibleDrawingAnnotations(id: string): boolean {
    return this.context?.slides.hasVisibleDrawingAnnotations(id) ?? false;
  }
}
