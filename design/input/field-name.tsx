import styled from '@emotion/styled';
import type { ReactNode } from 'react';

interface Props {
  children: ReactNode;
  textClassName?: string;
  /** Given for a field that must be filled: the class of its asterisk. The field itself tells readers. */
  requiredMark?: string | false;
}

/** The name of a field, on one line. Where it is too long its end is cut, never the asterisk. */
export function FieldName({ children, textClassName, requiredMark }: Props) {
  return (
    <Line>
      {/* In a page of the other direction its end is still its end. */}
      <span dir="auto" className={textClassName}>
        {children}
      </span>
      {requiredMark && (
        <span aria-hidden className={requiredMark}>
          {'\u00a0*'}
        </span>
      )}
    </Line>
  );
}

const Line = styled.span({
  display: 'inline-flex',
  alignItems: 'baseline',
  maxWidth: '100%',
  verticalAlign: 'top',
  '& > :first-of-type': {
    minWidth: 0,
    // Thai tone marks stand above the line.
    overflowX: 'clip',
    overflowY: 'visible',
    textOverflow: 'ellipsis',
    whiteSpace: 'nowrap',
  },
});
