import styled from '@emotion/styled';
import { CAN_HOVER, QUILVANE_FONT_FAMILY } from '#design';

const FOCUS = '#1573D4';
const HOVERED = 'rgba(238, 211, 255, 0.4)';
const PRESSED = 'rgba(53, 11, 89, 0.4)';

const ring = (color: string, width = 1) => `inset 0 0 0 ${width}px ${color}`;
const textAndGlyphs = (color: string) => ({ '& .TavloNav-label-text, & .TavloNav-item-icon > *': { color } });

/** Layout of a row and its line. `--indent` is the row's indentation. */
export const Row = styled.div({
  position: 'relative',
  display: 'flex',
  '& .TavloNav-line': {
    position: 'absolute',
    zIndex: 1,
    borderInlineStart: '1px solid #A19ABA',
    pointerEvents: 'none',
    transition: 'height 300ms cubic-bezier(0.4, 0, 0.2, 1)',
  },
  '& .TavloNav-item': {
    flexGrow: 1,
    display: 'flex',
    alignItems: 'center',
    boxSizing: 'border-box',
    minWidth: 0,
    maxWidth: 256,
    height: 40,
    marginBottom: 4,
    paddingInline: 'var(--indent) 16px',
    borderRadius: 4,
    outline: 'none',
    userSelect: 'none',
    cursor: 'pointer',
    transition: 'background-color 150ms cubic-bezier(0.4, 0, 0.2, 1)',
    '&.TavloNav-mobile': { maxWidth: 'none' },
    '&.TavloNav-hasChildren': { paddingInlineEnd: 8 },
    [CAN_HOVER]: { '&:not(.Tavlo-disabled):hover': { background: HOVERED, boxShadow: ring('#5D3C7A') } },
    '&:not(.Tavlo-disabled):active': { background: PRESSED },
    '&:focus-visible': { background: '#FFFFFF', boxShadow: ring(FOCUS, 2) },
    '&.Tavlo-disabled': { cursor: 'default' },
  },
  '& .TavloNav-item.Tavlo-selected': {
    background: '#FFFFFF',
    boxShadow: ring('#7D3F98'),
    ...textAndGlyphs('#7D3F98'),
    '& .TavloNav-label-text': { color: '#7D3F98', fontWeight: 600 },
    [CAN_HOVER]: {
      '&:not(.Tavlo-disabled):hover': {
        background: HOVERED,
        boxShadow: ring('#350B59'),
        ...textAndGlyphs('#350B59'),
      },
    },
    '&:not(.Tavlo-disabled):active': { background: PRESSED },
    // The outline is outside the row, so shrink the row by its width.
    '&:focus-visible': {
      height: 34,
      margin: '3px 3px 7px',
      paddingInline: 'calc(var(--indent) - 3px) 13px',
      outline: `2px solid ${FOCUS}`,
      outlineOffset: 1,
      background: '#FFFFFF',
      '&.TavloNav-hasChildren': { paddingInlineEnd: 5 },
    },
  },
  '& .TavloNav-item-icon': {
    flexShrink: 0,
    display: 'flex',
    alignItems: 'center',
    color: '#49494C',
    '& [class*="icon-"]': { margin: '0 8px 0 -1px', fontSize: 16, lineHeight: 1 },
    '& img, & svg': { width: 14, height: 14, marginInlineEnd: 8 },
  },
  '& .TavloNav-label-text': {
    display: '-webkit-box',
    overflow: 'hidden',
    color: '#282036',
    fontFamily: QUILVANE_FONT_FAMILY,
    fontSize: 14,
    lineHeight: '18px',
    letterSpacing: '0.01em',
    overflowWrap: 'anywhere',
    WebkitBoxOrient: 'vertical',
    WebkitLineClamp: 2,
  },
  '& .TavloNav-hasChildren .TavloNav-label-text': { flexGrow: 1, marginInlineEnd: 5 },
  '& .TavloNav-item-postfixIcon': {
    flexShrink: 0,
    display: 'grid',
    placeItems: 'center',
    width: 40,
    height: 40,
    borderRadius: '50%',
    color: '#49494C',
    fontSize: 20,
    lineHeight: 1,
    '& :focus-visible': { outline: `2px solid ${FOCUS}` },
  },
});
