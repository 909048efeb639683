import { type ReactNode, useState } from 'react';
import { classes, useAttachedPopup } from '#design';
import { BoardButton, type BoardButtonProps } from './board-button.tsx';

interface PopupButtonProps extends Omit<BoardButtonProps, 'onPress'> {
  /** Drawn only while the popup is open. */
  popup: (close: () => void) => ReactNode;
  popupClassName?: string;
  /** Where the popup opens: above the button or below it, in line with its start, its middle or its end. */
  side?: 'above' | 'below';
  align?: 'start' | 'middle' | 'end';
  onOpenChange?: (isOpen: boolean) => void;
}

/** A button with a popup, which closes when the teacher turns to something else. */
export function PopupButton({
  popup,
  popupClassName,
  side = 'above',
  align = 'middle',
  onOpenChange,
  ...button
}: PopupButtonProps) {
  const [isOpen, setOpen] = useState(false);
  const change = (next: boolean) => {
    setOpen(next);
    onOpenChange?.(next);
  };
  const attached = useAttachedPopup(isOpen, () => change(false));
  return (
    <div {...attached} className="PopupButton">
      <BoardButton {...button} aria-expanded={isOpen} aria-haspopup="dialog" onPress={() => change(!isOpen)} />
      {isOpen && (
        <div role="dialog" aria-label={button.label} className={classes('BoardPopup', side, align, popupClassName)}>
          {popup(() => change(false))}
        </div>
      )}
    </div>
  );
}
