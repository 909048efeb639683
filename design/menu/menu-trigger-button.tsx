import ButtonBase, { type ButtonBaseProps } from '@mui/material/ButtonBase';
import type { AriaAttributes, MouseEvent, ReactNode } from 'react';
import { classes } from '../base/classes.ts';
import { useOwnCopy } from '../base/own-copy.ts';

export interface MenuTriggerButtonProps extends Omit<ButtonBaseProps, 'onClick' | 'ref'> {
  children?: ReactNode;
  menuIsOpen?: boolean;
  /** Called with the button as the anchor for the menu. */
  onOpenMenuRequest?: (anchor: HTMLElement) => void;
  onCloseMenuRequest?: () => void;
  ariaProps?: AriaAttributes;
  label?: string;
  /** The button opens no menu. */
  noPopup?: boolean;
}

/** A button that opens or closes a menu. */
export function MenuTriggerButton({
  children,
  className,
  menuIsOpen,
  onOpenMenuRequest,
  onCloseMenuRequest,
  ariaProps,
  label,
  noPopup = false,
  ...others
}: MenuTriggerButtonProps) {
  const [isOpen, setOpen] = useOwnCopy(menuIsOpen, false);
  const press = (event: MouseEvent<HTMLElement>) => {
    event.stopPropagation();
    setOpen(!isOpen);
    if (isOpen) onCloseMenuRequest?.();
    else onOpenMenuRequest?.(event.currentTarget);
  };
  return (
    <ButtonBase
      disableRipple
      className={classes('MenuTriggerButton', className)}
      {...ariaProps}
      aria-label={label ?? ariaProps?.['aria-label']}
      aria-expanded={noPopup ? undefined : isOpen || (ariaProps?.['aria-expanded'] ?? false)}
      aria-haspopup={noPopup ? 'false' : 'true'}
      onClick={press}
      {...others}
    >
      {children}
    </ButtonBase>
  );
}
