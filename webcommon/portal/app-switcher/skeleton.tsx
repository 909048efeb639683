/*
 * Draws grey placeholders for content that is loading. TavloSkeleton adds the animation "progress"
 * to the library's Skeleton by switching the library's own animation off and setting a class that
 * the styles animate. AppSwitcherSkeleton stacks rows of an icon and a bar built from it.
 */
import { keyframes } from '@emotion/react';
import styled from '@emotion/styled';
import Skeleton, { type SkeletonProps } from '@mui/material/Skeleton';
import { classes } from '#design';

interface TavloSkeletonProps extends Omit<SkeletonProps, 'animation'> {
  /** "progress" repeatedly grows from zero to its full width. */
  animation?: SkeletonProps['animation'] | 'progress';
}

/** A placeholder for something that is loading. */
export function TavloSkeleton({ animation, className, ...others }: TavloSkeletonProps) {
  const isProgress = animation === 'progress';
  // The other props come last but can't undo the class or the animation, which were taken out of
  // them above.
  return (
    <Place
      className={classes('TavloSkeleton-root', isProgress && 'TavloSkeleton-animation-progress', className)}
      animation={isProgress ? false : animation}
      {...others}
    />
  );
}

/**
 * Animates the maximum width, so the bar's own width remains its upper limit, whatever unit it
 * has.
 */
const grow = keyframes({ from: { maxWidth: 0 }, to: { maxWidth: '100%' } });

const Place = styled(Skeleton)({
  backgroundColor: '#F2F2F2',
  '&.TavloSkeleton-animation-progress': { animation: `${grow} 2s linear infinite` },
});

/** Placeholders for three apps. */
export function AppSwitcherSkeleton() {
  // The 36 pixels taken off the bar are the icon's 16 plus the gap of 20 in Rows, so both fill the
  // row exactly.
  return (
    <Rows className="TavloAppSwitcher-loading">
      {[0, 1, 2].map((row) => (
        <div key={row}>
          <TavloSkeleton variant="rectangular" width={16} height={16} animation={false} />
          <TavloSkeleton variant="rectangular" width="calc(100% - 36px)" height={16} animation="progress" />
        </div>
      ))}
    </Rows>
  );
}

const Rows = styled.div({
  display: 'flex',
  flexDirection: 'column',
  gap: 36,
  paddingBlockStart: 26,
  paddingInline: '24px 28px',
  '& > div': { display: 'flex', alignItems: 'center', gap: 20, height: 24 },
});
