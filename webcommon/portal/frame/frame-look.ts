import useMediaQuery from '@mui/material/useMediaQuery';
import type { ValueOf } from '#common';

/** Layouts of the frame, by the width of the page. */
export const Breakpoint = { PHONE: 'mobile', TABLET: 'tablet', DESKTOP: 'desktop' } as const;
export type Breakpoint = ValueOf<typeof Breakpoint>;

/** Up to this width the header is lower, and the navigation is a bar. */
const NARROW = '(max-width:819px)';
export const NARROW_MEDIA = `@media ${NARROW}`;

export const HEADER_HEIGHT = 56;
export const NARROW_HEADER_HEIGHT = 48;

export const BRAND_GRADIENT = 'linear-gradient(180deg, #5D3C7A 2.99%, #7D3F98 97.99%)';
export const MASQUERADE_RED = '#E31401';
/** Width of the border around the page in a masquerade session. */
export const MASQUERADE_BORDER = 2;

/** Class of the element that scrolls the page. */
export const SCROLL_BOX_CLASS = 'tavlo-table-scroller';

export function useIsNarrow(): boolean {
  return useMediaQuery(NARROW, { noSsr: true });
}

export function useBand(): Breakpoint {
  const isPhone = useMediaQuery('(max-width:414px)', { noSsr: true });
  const isNarrow = useIsNarrow();
  if (isPhone) return Breakpoint.PHONE;
  return isNarrow ? Breakpoint.TABLET : Breakpoint.DESKTOP;
}
