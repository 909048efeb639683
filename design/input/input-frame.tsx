import styled from '@emotion/styled';
import type { ReactNode } from 'react';
import { classes } from '../base/classes.ts';
import { QUILVANE_BLUE } from '../tokens/colors.ts';
import { QUILVANE_FONT_FAMILY } from '../tokens/type-scale.ts';

/** A focus ring around a field that also has an error or success border. Both are interrupted by the label. */
export function KeyboardFocusFrame({
  id,
  multiline,
  children,
}: {
  id: string;
  multiline: boolean;
  children?: ReactNode;
}) {
  return (
    <Frame
      id={id}
      aria-hidden
      className={classes('TavloInput-notchedOutline', multiline && 'TavloInput-notchedOutline-multiline')}
    >
      {children && <legend>{children}</legend>}
    </Frame>
  );
}

const Frame = styled.fieldset({
  position: 'absolute',
  top: -4,
  left: -2,
  right: -2,
  boxSizing: 'border-box',
  minWidth: 0,
  height: 59,
  margin: 0,
  padding: 0,
  border: `2px solid ${QUILVANE_BLUE}`,
  borderRadius: 4,
  pointerEvents: 'none',
  '&.TavloInput-notchedOutline-multiline': { height: 131 },
  // Without a label there is no gap at the top.
  '&:not(:has(legend))': { top: -2, height: 52, '&.TavloInput-notchedOutline-multiline': { height: 124 } },
  '& legend': {
    visibility: 'hidden',
    marginLeft: 10,
    padding: '0 5px',
    fontFamily: QUILVANE_FONT_FAMILY,
    fontSize: 12,
    lineHeight: '20px',
    letterSpacing: '0.02em',
  },
});
