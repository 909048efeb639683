/** A slide in the slide sorter. */
export interface SlideListItem {
  /** Counted from 0. */
  index: number;
  id: string;
  hasRecording: boolean;
  recordingDurationSec: number;
  /** A data URL. Undefined until it is loaded. */
  thumbnailBase64?: string;
  /** Whether the slide has changed since its thumbnail was made. */
  needsUpdate: boolean;
  isSelected: boolean;
  isCurrentSlide: boolean;
}

/** The part of a long list of slides that is in view. */
export interface SlideWindow {
  visibleSlides: SlideListItem[];
  visibleSlidesStartIndex: number;
  canIncreaseVisibleStartIndex: boolean;
  canDecreaseVisibleStartIndex: boolean;
}

/** Returns the slides in view. If the start is too high, these are the last ones. */
export function slidesInWindow(slides: readonly SlideListItem[], start: number, size: number): SlideListItem[] {
  const end = Math.min(start + size, slides.length);
  return slides.slice(Math.max(end - size, 0), Math.max(end, 0));
}

export function windowAt(slides: readonly SlideListItem[], start: number, size: number): SlideWindow {
  const maxStart = Math.max(slides.length - size, 0);
  const first = Math.min(Math.max(start, 0), maxStart);
  return {
    visibleSlides: slidesInWindow(slides, first, size),
    visibleSlidesStartIndex: first,
    canIncreaseVisibleStartIndex: first < maxStart,
    canDecreaseVisibleStartIndex: first > 0,
  };
}

/** Returns the start that puts the current slide in the middle, or as near as the ends of the list allow. */
export function centeredStart(current: number, size: number, count: number): number {
  return Math.max(Math.min(current - Math.floor(size / 2), count - size), 0);
}

/** Returns the start that brings the current slide into view with the smallest movement. */
export function startThatShows(current: number, start: number, size: number): number {
  if (current >= start + size) return current - size + 1;
  return Math.min(current, start);
}
