import styled from '@emotion/styled';
import type { ReactNode } from 'react';
import { classes } from '../base/classes.ts';
import { QUILVANE_NEUTRAL_DARK_GREY, QUILVANE_PURPLE_GRAPE } from '../tokens/colors.ts';
import { QUILVANE_FONT_FAMILY, QUILVANE_TYPOGRAPHY_SMALL_TEXT_UPPERCASE } from '../tokens/type-scale.ts';

export interface TavloProgressBarProps {
  steps?: number;
  /** Number of active steps. */
  current?: number;
  text?: ReactNode;
  barColor?: string;
  className?: string;
}

export function TavloProgressBar({ steps = 3, current = 0, text, barColor, className }: TavloProgressBarProps) {
  const count = Math.max(0, Math.trunc(steps));
  return (
    <Bar className={classes('TavloProgressBar', className)} data-barcolor={barColor}>
      <div className="progress-text">{text}</div>
      <div className="progress-steps">
        {Array.from({ length: count }, (_, step) => (
          <div
            // biome-ignore lint/suspicious/noArrayIndexKey: a step is identified by its position
            key={step}
            className={classes('progress-step', step < current && 'active')}
            style={step < current ? { backgroundColor: barColor || QUILVANE_PURPLE_GRAPE } : undefined}
          />
        ))}
      </div>
    </Bar>
  );
}

const Bar = styled.div({
  fontFamily: QUILVANE_FONT_FAMILY,
  '& .progress-text': QUILVANE_TYPOGRAPHY_SMALL_TEXT_UPPERCASE,
  '& .progress-steps': { display: 'flex', gap: 1 },
  '& .progress-step': {
    width: 60,
    height: 6,
    backgroundColor: QUILVANE_NEUTRAL_DARK_GREY,
    '&:first-of-type': { borderTopLeftRadius: 40, borderBottomLeftRadius: 40 },
    '&:last-of-type': { borderTopRightRadius: 40, borderBottomRightRadius: 40 },
  },
});
