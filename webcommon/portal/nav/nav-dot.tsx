import { keyframes } from '@emotion/react';
import styled from '@emotion/styled';

/** The dot before an entry below the top level. */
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

/** The end of a branch's line, if its last row has no dot there. It appears after the branch has opened. */
export const LastDot = styled(TavloNavDot)({
  position: 'absolute',
  marginInlineEnd: 0,
  animation: `${appear} 1ms 200ms backwards`,
});
