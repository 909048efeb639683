import { type ReactNode, useLayoutEffect, useRef, useState } from 'react';
import { classes } from '#design';

/** Minimum space between two bars (style pixels), as in the style sheet. */
const gap = 12;

/** The bars for slides, tools and zoom at the lower edge. Where they don't fit in one row, the tools get their own. */
export function LowerBars({ children }: { children: ReactNode }) {
  const row = useRef<HTMLDivElement>(null);
  const [isNarrow, setNarrow] = useState(false);
  // Without dependencies, because the bars change with the workspace.
  useLayoutEffect(() => {
    const bars = [...row.current!.querySelectorAll<HTMLElement>('.SlideSteps, .Toolbar, .OnlyLooking, .ZoomBar')];
    const observer = new ResizeObserver(() => {
      const width = bars.reduce((sum, bar) => sum + bar.offsetWidth + gap, -gap);
      setNarrow(width > row.current!.clientWidth);
    });
    for (const element of [row.current!, ...bars]) observer.observe(element);
    return () => observer.disconnect();
  });
  return (
    <div ref={row} className={classes('LowerBars', isNarrow && 'narrow')}>
      {children}
    </div>
  );
}
