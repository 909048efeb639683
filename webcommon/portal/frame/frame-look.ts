import useMediaQuery from '@mui/material/useMediaQuery';
import type { ValueOf } from '#common';

/** The forms of the frame, by the width of the page. */
export const Band = { PHONE: 'mobile', TABLET: 'tablet', DESKTOP: 'desktop' } as const;
export type Band = ValueOf<typeof Band>;

/** Up to here the page is narrow: its header is lower and its navigation a bar. */
export const NARROW = '(max-width:819px)';
export const NARROW_MEDIA = `@media ${NARROW}`;

export const HEADER_HEIGHT = 56;
export const NARROW_HEADER_HEIGHT = 48;

export const BRAND_GRADIENT = 'linear-gradient(180deg, #5D3C7A 2.99%, #7D3F98 97.99%)';
export const MASQUERADE_RED = '#E31401';
/** The frame that goes around the page in a masquerade session. */
export const MASQUERADE_BORDER = 2;

/** The box of the frame that scrolls. */
export const SCROLL_BOX_CLASS = 'tavlo-table-scroller';

export function useIsNarrow(): boolean {
  return useMediaQuery(NARROW, { noSsr: true });
}

export function useBand(): Band {
  const isPhone = useMediaQuery('(max-width:414px)', { noSsr: true });
  const isNarrow = useIsNarrow();
  if (isPhone) return Band.PHONE;
  return isNarrow ? Band.TABLET : Band.DESKTOP;
}
