/*
 * Styles the whole footer from one Emotion component, whose nested selectors reach the links,
 * icons and Material UI accordions inside it by class name. The pieces for focus and for the link
 * groups are defined first and merged into it. Narrow layouts depend on a tablet or mobile class
 * on the root element, not on media queries, so the component that renders it has to set that
 * class.
 */
import styled from '@emotion/styled';
import {
  QUILVANE_BLUE,
  QUILVANE_DARK_PURPLE,
  QUILVANE_NEUTRAL_DARK_GREY,
  QUILVANE_NEUTRAL_WHITE,
  QUILVANE_PURPLE_PLUM,
  QUILVANE_TEXT,
  QUILVANE_TEXT_HEADER,
} from '../tokens/colors.ts';
import {
  QUILVANE_TYPOGRAPHY_SMALL_TEXT,
  QUILVANE_TYPOGRAPHY_SMALL_TEXT_UPPERCASE,
  QUILVANE_TYPOGRAPHY_SUBTITLE_03,
} from '../tokens/type-scale.ts';

/**
 * Goes on elements that already have a transparent 2px border, so focus only colours it and
 * nothing moves. As the outline is removed, this border is the only focus mark these rules leave.
 */
const focusBorder = { borderColor: QUILVANE_BLUE, outline: 'none' };

/**
 * `portalAccordion-expanded` is set by `FooterGroup` and outlasts the open state briefly, so the
 * width limit returns only after the closing animation had time to run. The left margin of -2
 * makes up for the transparent border and keeps the title in line. `as const` keeps values such as
 * 'column' as literal types, which the style typings require.
 */
const group = {
  '& .MuiAccordion-root': {
    maxWidth: 'min-content',
    '&::before': { display: 'none' },
    '&.portalAccordion-expanded': { maxWidth: '100%', '& .MuiAccordionSummary-root': { marginBottom: 4 } },
    '&.Mui-expanded:first-of-type': { maxWidth: 'none', minWidth: 'fit-content' },
  },
  '& .MuiAccordionSummary-root': {
    ...QUILVANE_TYPOGRAPHY_SUBTITLE_03,
    color: QUILVANE_TEXT_HEADER,
    justifyContent: 'flex-start',
    gap: 8,
    minHeight: 24,
    marginLeft: -2,
    padding: 0,
    border: '2px solid transparent',
    whiteSpace: 'nowrap',
    '&.Mui-focusVisible': { backgroundColor: QUILVANE_NEUTRAL_WHITE, ...focusBorder },
  },
  '& .MuiAccordionSummary-content': { flexGrow: 0, margin: 0 },
  '& .MuiAccordionSummary-expandIconWrapper': {
    color: QUILVANE_TEXT,
    '& i': { fontSize: 16 },
    '&.Mui-expanded': { transform: 'scaleY(-1)' },
  },
  '& .MuiAccordionDetails-root': {
    display: 'flex',
    flexDirection: 'column',
    alignItems: 'flex-start',
    gap: 8,
    padding: '0 0 8px',
  },
} as const;

/**
 * Plain numbers become pixels, except for unitless properties such as `lineHeight`, which is why
 * that one is the text '20px'. The links' left margin of -5px cancels their 2px border and 3px
 * padding. The tablet and mobile rules add a class of the root to their selectors, so they outrank
 * the general ones.
 */
export const Footer = styled.footer({
  ...QUILVANE_TYPOGRAPHY_SMALL_TEXT,
  position: 'relative',
  zIndex: 100,
  boxSizing: 'border-box',
  display: 'flex',
  flexDirection: 'column',
  alignItems: 'center',
  width: '100%',
  borderBottom: `8px solid ${QUILVANE_DARK_PURPLE}`,
  backgroundColor: QUILVANE_NEUTRAL_WHITE,
  '& .TavloFooter-content': {
    boxSizing: 'border-box',
    width: '100%',
    padding: '40px 24px 32px',
    color: QUILVANE_TEXT,
    textAlign: 'left',
  },
  '& .TavloFooter-body': {
    display: 'flex',
    flexWrap: 'wrap',
    alignItems: 'flex-start',
    justifyContent: 'space-between',
    gap: '8px 40px',
    padding: '0 24px',
  },
  '& .TavloFooter-links': { display: 'flex', flexWrap: 'wrap', alignItems: 'flex-start', gap: '32px 40px' },
  '& .TavloFooter-link': {
    fontSize: 12,
    lineHeight: '20px',
    width: 'fit-content',
    margin: '0 0 0 -5px',
    padding: '0 3px',
    border: '2px solid transparent',
  },
  ...group,
  '& .MuiDivider-root': { margin: '15px 0 16px', borderColor: QUILVANE_NEUTRAL_DARK_GREY },
  '& .TavloFooter-social': {
    display: 'flex',
    gap: 12,
    height: 20,
    margin: 0,
    padding: 0,
    listStyle: 'none',
    '& .icon-social': {
      display: 'block',
      margin: -2,
      border: '2px solid transparent',
      fontSize: 20,
      color: QUILVANE_PURPLE_PLUM,
      cursor: 'pointer',
      '&:focus-visible': focusBorder,
    },
  },
  '& .TavloFooter-copyright': QUILVANE_TYPOGRAPHY_SMALL_TEXT_UPPERCASE,
  '& .TavloFooter-eA': {
    outline: 'none',
    '& img': { display: 'block', margin: -2, border: '2px solid transparent' },
    '&:focus-visible img': focusBorder,
  },
  '&.TavloFooter-tablet .TavloFooter-content': { padding: '32px 24px' },
  '&.TavloFooter-tablet .TavloFooter-bottom, &.TavloFooter-mobile .TavloFooter-bottom': {
    flexDirection: 'column-reverse',
  },
  '&.TavloFooter-mobile': {
    '& .TavloFooter-content': { padding: '24px 16px' },
    '& .TavloFooter-body': { paddingLeft: 0, paddingRight: 0 },
    '& .TavloFooter-links': { flexDirection: 'column', gap: 24 },
  },
});
