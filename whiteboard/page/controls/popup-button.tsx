import { type ReactNode, useState } from 'react';
import { classes, useAttachedPopup } from '#design';
import { BoardButton, type BoardButtonProps } from './board-button.tsx';

interface PopupButtonProps extends Omit<BoardButtonProps, 'onPress'> {
  /** Drawn only while the popup is open. */
  popup: (close: () => void) => ReactNode;
  popupClassName?: string;
  /** The popup stands in line with the button's start, its middle or its end. */
  align?: 'start' | 'middle' | 'end';
  onOpenChange?: (isOpen: boolean) => void;
}

/** A button with a popup, which closes when the teacher turns to something else. */
export function PopupButton({ popup, popupClassName, align = 'middle', onOpenChange, ...button }: PopupButtonProps) {
  const [isOpen, setOpen] = useState(false);
  const [side, setSide] = useState('above');
  const change = (next: boolean) => {
    setOpen(next);
    onOpenChange?.(next);
  };
  const press = (element: HTMLElement) => {
    // Where there is more room.
    setSide(element.getBoundingClientRect().top > window.innerHeight / 2 ? 'above' : 'below');
    change(!isOpen);
  };
  const attached = useAttachedPopup(isOpen, () => change(false));
  return (
    <div {...attached} className="PopupButton">
      <BoardButton {...button} aria-expanded={isOpen} aria-haspopup="dialog" onPress={press} />
      {isOpen && (
        <div role="dialog" aria-label={button.label} className={classes('BoardPopup', side, align, popupClassName)}>
          {popup(() => change(false))}
        </div>
      )}
    </div>
  );
}
