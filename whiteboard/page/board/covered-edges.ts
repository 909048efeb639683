import type { EdgeInsets } from '#whiteboard';

/**
 * Space at the edges of the board that the page's bars and a phone's keyboard cover (style pixels). It is measured whenever
 * it is read, because it depends on the screen, the language and the tool. What is fitted between the bars is as wide as
 * they are.
 */
export const coveredEdges: EdgeInsets = {
  get top() {
    const bars = [...document.querySelectorAll('.HeaderBar, .PresentationSettings, .RecordingDock')];
    const edges = bars.map((bar) => bar.getBoundingClientRect().bottom);
    return Math.max(visualViewport?.offsetTop ?? 0, ...edges) + gap();
  },
  get bottom() {
    const { offsetTop, height } = visualViewport ?? { offsetTop: 0, height: innerHeight };
    return innerHeight - Math.min(offsetTop + height, lowerBars()?.top ?? innerHeight) + gap();
  },
  get left() {
    return gap();
  },
  get right() {
    return gap();
  },
};

/** The bars' distance from each other and from the edges of the page. */
function gap(): number {
  return lowerBars()?.left ?? 0;
}

function lowerBars(): DOMRect | undefined {
  return document.querySelector('.LowerBars')?.getBoundingClientRect();
}
