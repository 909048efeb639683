import styled from '@emotion/styled';
import type { HTMLAttributes } from 'react';
import { useFormatter } from '#i18n/design';
import { classes } from '../base/classes.ts';
import { QUILVANE_NEUTRAL_WHITE } from '../tokens/colors.ts';
import { QUILVANE_TYPOGRAPHY_SMALL_TEXT } from '../tokens/type-scale.ts';

export interface TavloDarkStatusProps extends HTMLAttributes<HTMLDivElement> {
  /** "success"; anything else is an error. */
  type?: string;
}

/** A success or error message for fields on a dark background. */
export function TavloDarkStatus({ type, children, className, ...others }: TavloDarkStatusProps) {
  const { formatMessage } = useFormatter();
  const status = type === 'success' ? 'success' : 'error';
  return (
    <Line className={classes('TavloDarkStatus-root', className)} {...others}>
      <span className="TavloDarkStatus-icon">
        <img
          className={`TavloDarkStatus-icon-${status}`}
          src={pictures[status]}
          alt={formatMessage({ id: `tavlo.statusIcon.${status}`, defaultMessage: status })}
        />
      </span>
      {children}
    </Line>
  );
}

export const successDarkIcon = picture('#7BE083', 'M4.6 8.3l2.3 2.3 4.6-4.8');
export const errorDarkIcon = picture('#FF9C9C', 'M8 4.2v4.6M8 11v.6');

const pictures = { success: successDarkIcon, error: errorDarkIcon };

/** An icon with a light disc and a dark symbol, for contrast on purple. */
function picture(disc: string, mark: string): string {
  const drawing = `<svg xmlns="http://www.w3.org/2000/svg" width="16" height="16" viewBox="0 0 16 16"><circle cx="8" cy="8" r="7.5" fill="${disc}"/><path d="${mark}" fill="none" stroke="#242424" stroke-width="1.6" stroke-linecap="round" stroke-linejoin="round"/></svg>`;
  return `data:image/svg+xml,${encodeURIComponent(drawing)}`;
}

const Line = styled.div({
  ...QUILVANE_TYPOGRAPHY_SMALL_TEXT,
  color: QUILVANE_NEUTRAL_WHITE,
  display: 'flex',
  '& .TavloDarkStatus-icon': { display: 'flex', alignItems: 'center', flexShrink: 0, height: 20, marginRight: 5 },
});
