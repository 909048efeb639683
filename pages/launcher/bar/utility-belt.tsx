import type { ReactNode } from 'react';
import { classes } from '#design';

interface UtilityBeltProps {
  isOpen: boolean;
  onMouseEnter: () => void;
  onMouseLeave: () => void;
  onCloseAnimationComplete: () => void;
  children: ReactNode;
}

/** The bar, with its animation in and out at the bottom of the screen. */
export function UtilityBelt({
  isOpen,
  onMouseEnter,
  onMouseLeave,
  onCloseAnimationComplete,
  children,
}: UtilityBeltProps) {
  return (
    <div
      className={classes('UtilityBelt', isOpen && 'open')}
      inert={!isOpen}
      onTransitionEnd={({ target, currentTarget, propertyName }) => {
        if (target === currentTarget && propertyName === 'margin-bottom' && !isOpen) onCloseAnimationComplete();
      }}
    >
      {/* biome-ignore lint/a11y/noStaticElementInteractions: it only tells whether the pointer is over the bar */}
      <div className="large-regular-text content" onMouseEnter={onMouseEnter} onMouseLeave={onMouseLeave}>
        {children}
      </div>
    </div>
  );
}
