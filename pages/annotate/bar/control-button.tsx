import type { MouseEvent, ReactNode } from 'react';
import { classes, TavloTooltip } from '#design';
import { type ControlIcon, renderControlIcon } from '../vocabulary/index.ts';

/** The side on which popups and tooltips open. */
export type PopupDirection = 'top' | 'bottom' | 'left' | 'right';

export interface ControlButtonProps {
  id: string;
  /** The accessible name, which is also the tooltip. */
  label: string;
  icon?: ControlIcon;
  /** Shown instead of an icon. */
  children?: ReactNode;
  /** For a toggle button: whether it is pressed. Undefined for other buttons. */
  selected?: boolean;
  disabled?: boolean;
  className?: string;
  /** In milliseconds. With `Infinity` the tooltip never opens. */
  tooltipDelay?: number;
  tooltipPlacement?: PopupDirection;
  'aria-expanded'?: boolean;
  onClick?: () => void;
}

const TOOLTIP_DELAY = 1000;

const inPlace = { popper: { disablePortal: true } };

export function ControlButton({
  id,
  label,
  icon,
  children,
  selected,
  disabled = false,
  className,
  tooltipDelay = TOOLTIP_DELAY,
  tooltipPlacement = 'top',
  onClick,
  ...others
}: ControlButtonProps) {
  const press = (event: MouseEvent<HTMLElement>) => {
    if (!disabled) onClick?.();
    // Close the tooltip, which is no longer needed.
    event.currentTarget.dispatchEvent(new window.MouseEvent('mouseout', { bubbles: true }));
  };
  const button = (
    <button
      {...others}
      type="button"
      id={id}
      data-testid={id}
      aria-label={label}
      aria-pressed={selected}
      aria-disabled={disabled}
      tabIndex={disabled ? -1 : 0}
      className={classes('ControlButton', selected && 'selected', disabled && 'disabled', className)}
      onClick={press}
    >
      <span className="contents" aria-hidden>
        {renderControlIcon(icon, children)}
      </span>
    </button>
  );
  if (!Number.isFinite(tooltipDelay)) return button;
  return (
    <TavloTooltip
      title={label}
      placement={tooltipPlacement}
      trigger="hover"
      enterDelay={tooltipDelay}
      enterNextDelay={tooltipDelay}
      disableFocusListener
      slotProps={inPlace}
    >
      {button}
    </TavloTooltip>
  );
}
