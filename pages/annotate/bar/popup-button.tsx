import type { ReactNode } from 'react';
import { classes, useAttachedPopup } from '#design';
import { ControlButton, type ControlButtonProps, type PopupDirection } from './control-button.tsx';

interface PopupButtonProps extends ControlButtonProps {
  open: boolean;
  popupDirection: PopupDirection;
  popup: ReactNode;
  popupClassName?: string;
  onClose: () => void;
}

/** A button with a popup. The popup closes when the teacher presses or focuses something else. */
export function PopupButton({ open, popupDirection, popup, popupClassName, onClose, ...button }: PopupButtonProps) {
  const attached = useAttachedPopup(open, onClose);
  return (
    <div {...attached} className={classes('PopupButton', popupDirection)}>
      <ControlButton {...button} tooltipPlacement={popupDirection} aria-expanded={open} />
      {open && (
        <div className={classes('popup-contents', popupClassName)} data-testid="popup-contents">
          {popup}
        </div>
      )}
    </div>
  );
}
