import { keyframes } from '@emotion/react';
import styled from '@emotion/styled';
import { classes } from '../base/classes.ts';
import { QUILVANE_TEXT } from '../tokens/colors.ts';

export type TavloLoadingSize = 'x-small' | 'small' | 'medium' | 'large' | number;

export interface TavloLoadingProps {
  size?: TavloLoadingSize;
  className?: string;
  'aria-hidden'?: boolean;
}

/** A rotating icon that shows that something is loading. */
export function TavloLoading({ size = 'medium', className, 'aria-hidden': hidden }: TavloLoadingProps) {
  return (
    <StyledLoading
      glyphSize={size}
      className={classes('icon-loading', `TavloLoading-${size}`, className)}
      aria-hidden={hidden || undefined}
    />
  );
}

const turn = keyframes({ from: { transform: 'rotate(0deg)' }, to: { transform: 'rotate(360deg)' } });

export const StyledLoading = styled.i<{ glyphSize: TavloLoadingSize }>(
  {
    display: 'inline-block',
    color: QUILVANE_TEXT,
    animation: `${turn} 7s linear infinite`,
    '&.TavloLoading-x-small': glyph(16),
    '&.TavloLoading-small': glyph(24),
    '&.TavloLoading-medium': glyph(48),
    '&.TavloLoading-large': glyph(96),
  },
  ({ glyphSize }) => generateNumberSizeCss(glyphSize),
);

export function generateNumberSizeCss(size: TavloLoadingSize) {
  return typeof size === 'number' ? glyph(size) : undefined;
}

function glyph(size: number) {
  return { fontSize: `${size}px`, transformOrigin: `${size / 2}px ${size / 2}px` };
}
