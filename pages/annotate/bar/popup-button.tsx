import { type FocusEvent, type KeyboardEvent, type ReactNode, useEffect, useEffectEvent, useRef } from 'react';
import { classes } from '#design';
import { ControlButton, type ControlButtonProps, type PopupDirection } from './control-button.tsx';

interface PopupButtonProps extends ControlButtonProps {
  open: boolean;
  popupDirection: PopupDirection;
  popup: ReactNode;
  popupClassName?: string;
  onClose: () => void;
}

/** A button with a popup, which closes when the teacher turns to something else. */
export function PopupButton({ open, popupDirection, popup, popupClassName, onClose, ...button }: PopupButtonProps) {
  const root = useRef<HTMLDivElement>(null);
  const close = useEffectEvent(onClose);
  useEffect(() => {
    if (!open) return;
    const closeUnlessInside = ({ target }: Event) => {
      if (!root.current?.contains(target as Node)) close();
    };
    // Also for what a press on the canvas keeps to itself.
    window.addEventListener('pointerdown', closeUnlessInside, { capture: true });
    return () => {
      window.removeEventListener('pointerdown', closeUnlessInside, { capture: true });
      // What had the focus went with the popup.
      if (document.activeElement === document.body) root.current?.querySelector('button')?.focus();
    };
  }, [open]);

  const onBlur = ({ relatedTarget }: FocusEvent) => {
    if (open && relatedTarget && !root.current?.contains(relatedTarget)) onClose();
  };
  const onKeyDown = (event: KeyboardEvent) => {
    if (event.key !== 'Escape' || !open) return;
    event.stopPropagation();
    onClose();
  };
  return (
    // biome-ignore lint/a11y/noStaticElementInteractions: it hears what its buttons are asked
    <div ref={root} className={classes('PopupButton', popupDirection)} onBlur={onBlur} onKeyDown={onKeyDown}>
      <ControlButton {...button} tooltipPlacement={popupDirection} aria-expanded={open} />
      {open && (
        <div className={classes('popup-contents', popupClassName)} data-testid="popup-contents">
          {popup}
        </div>
      )}
    </div>
  );
}
