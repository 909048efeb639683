import type { EdgeInsets } from '#whiteboard';

/**
 * Space at the edges of the board that the page's bars and a phone's keyboard cover (style pixels). It is measured whenever
 * it is read, because it depends on the screen, the language and the tool.
 */
export const coveredEdges: EdgeInsets = {
  get top() {
    return freeArea().top;
  },
  get right() {
    return innerWidth - freeArea().right;
  },
  get bottom() {
    return innerHeight - freeArea().bottom;
  },
  get left() {
    return freeArea().left;
  },
};

interface Area {
  readonly left: number;
  readonly top: number;
  readonly right: number;
  readonly bottom: number;
}

/** Space for the handle on the upper edge of a recording's frame, which is placed without a header (style pixels). */
const minTop = 24;

/** The part of the page where a slide can be largest: above all lower bars, or beside the options of the tool. */
function freeArea(): Area {
  const { offsetTop, height } = visualViewport ?? { offsetTop: 0, height: innerHeight };
  const header = boxes('.HeaderBar, .PresentationSettings, .RecordingDock').map(({ bottom }) => bottom);
  const [lower] = boxes('.LowerBars');
  // The bars' distance from each other and from the edges of the page.
  const gap = lower?.left ?? 0;
  const above = {
    left: gap,
    top: Math.max(offsetTop + minTop, ...header) + gap,
    right: innerWidth - gap,
    bottom: Math.min(offsetTop + height, ...boxes('.LowerBars, .TrackPanel').map(({ top }) => top)) - gap,
  };
  const others = boxes('.SlideSteps, .ZoomBar, .Toolbar').map(({ top }) => top);
  const beside = boxes('.ToolOptions').flatMap(({ left, right }) => {
    const area = { ...above, bottom: Math.min(offsetTop + height, ...others) - gap };
    return [
      { ...area, right: left - gap },
      { ...area, left: right + gap },
    ];
  });
  return [above, ...beside].reduce((best, area) => (slideWidth(area) > slideWidth(best) ? area : best));
}

/** How wide a slide of the usual shape can be in an area. */
function slideWidth({ left, top, right, bottom }: Area): number {
  return Math.min(right - left, ((bottom - top) * 16) / 9);
}

/** The boxes of all visible elements that match. */
function boxes(selector: string): DOMRect[] {
  return [...document.querySelectorAll(selector)]
    .map((element) => element.getBoundingClientRect())
    .filter(({ height }) => height > 0);
}
