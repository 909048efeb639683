/** One slide as a slide sorter shows it. */
export interface SlideListItem {
  /** Counted from 0. */
  index: number;
  id: string;
  hasRecording: boolean;
  recordingDurationSec: number;
  /** A data URL; absent until it is loaded. */
  thumbnailBase64?: string;
  /** The slide has changed since its thumbnail was made. */
  needsUpdate: boolean;
  isSelected: boolean;
  isCurrentSlide: boolean;
}

/** Which slides of a long list are on view. */
export interface SlideWindow {
  visibleSlides: SlideListItem[];
  visibleSlidesStartIndex: number;
  canIncreaseVisibleStartIndex: boolean;
  canDecreaseVisibleStartIndex: boolean;
}

/** A start beyond the last full window shows the last slides. */
export function slidesInWindow(slides: readonly SlideListItem[], start: number, size: number): SlideListItem[] {
  const end = Math.min(start + size, slides.length);
  return slides.slice(Math.max(end - size, 0), Math.max(end, 0));
}

export function windowAt(slides: readonly SlideListItem[], start: number, size: number): SlideWindow {
  const highest = Math.max(slides.length - size, 0);
  const first = Math.min(Math.max(start, 0), highest);
  return {
    visibleSlides: slidesInWindow(slides, first, size),
    visibleSlidesStartIndex: first,
    canIncreaseVisibleStartIndex: first < highest,
    canDecreaseVisibleStartIndex: first > 0,
  };
}

/** The start with which the current slide stands in the middle, where it can. */
export function centeredStart(current: number, size: number, count: number): number {
  return Math.max(Math.min(current - Math.floor(size / 2), count - size), 0);
}

/** The start that brings the current slide into view with the least movement. */
export function startThatShows(current: number, start: number, size: number): number {
  if (current >= start + size) return current - size + 1;
  return Math.min(current, start);
}
