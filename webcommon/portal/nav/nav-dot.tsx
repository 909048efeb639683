import { keyframes } from '@emotion/react';
import styled from '@emotion/styled';

/** Marks a row below the top ones. */
export const TavloNavDot = styled.span({
  position: 'relative',
  zIndex: 2,
  flexShrink: 0,
  boxSizing: 'border-box',
  width: 5,
  height: 5,
  marginInlineEnd: 14,
  border: '1px solid #A19ABA',
  borderRadius: '50%',
  background: '#FFFFFF',
  pointerEvents: 'none',
});

const appear = keyframes({ from: { visibility: 'hidden' }, to: { visibility: 'visible' } });

/** Ends the line of a branch whose last row has none of its own there. It waits until the branch has opened. */
export const LastDot = styled(TavloNavDot)({
  position: 'absolute',
  marginInlineEnd: 0,
  animation: `${appear} 1ms 200ms backwards`,
});
