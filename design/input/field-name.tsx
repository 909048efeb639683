import styled from '@emotion/styled';
import type { ReactNode } from 'react';

interface Props {
  children: ReactNode;
  textClassName?: string;
  /** For a required field: the class of its asterisk. Screen readers get this information from the field itself. */
  requiredMark?: string | false;
}

/** The label of a field on a single line. A long text is cut off, but never the asterisk. */
export function FieldName({ children, textClassName, requiredMark }: Props) {
  return (
    <Line>
      {/* The text's own direction determines at which end it is cut off. */}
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
    // Thai tone marks extend above the line.
    overflowX: 'clip',
    overflowY: 'visible',
    textOverflow: 'ellipsis',
    whiteSpace: 'nowrap',
  },
});
