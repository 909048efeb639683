/*
 * Lays out the merged buttons in a dialog's action bar and focuses one of them on mount. During
 * render, firstFocus names the button, and refOf attaches the one shared ref to it; the effect
 * then focuses whatever the ref holds. Later changes to the buttons can move the ref, but they
 * don't move the focus.
 */
import DialogActions, { type DialogActionsProps } from '@mui/material/DialogActions';
import { type Ref, useEffect, useRef } from 'react';
import { classes } from '../base/classes.ts';
import { TavloButton } from '../button/button.tsx';
import { TavloLink } from '../link/link.tsx';
import { firstFocus, isLink, type ModalButton, type ModalButtonDefs, type ModalLink } from './modal-buttons.ts';

export interface TavloModalFooterProps extends Omit<DialogActionsProps, 'children'> {
  /**
   * Expects the result of mergeButtons; apart from the outlined secondary style, no defaults are
   * added here.
   */
  actionProps: ModalButtonDefs;
  disableAutoFocus?: boolean;
}

/** The buttons of a dialog. When the dialog opens, the least destructive one gets the focus. */
export function TavloModalFooter({
  actionProps,
  disableAutoFocus = false,
  className,
  ...others
}: TavloModalFooterProps) {
  const { primary, secondary, tertiary } = actionProps;
  const first = useRef<HTMLElement>(null);
  const focused = firstFocus(actionProps);
  // biome-ignore lint/correctness/useExhaustiveDependencies: sets the focus only once
  useEffect(() => {
    // In TavloModal the footer follows the title bar, so this effect runs after the one there and
    // takes the focus from the close button if both are shown.
    if (!disableAutoFocus) first.current?.focus();
  }, []);
  // Buttons without the focus get undefined, so they can't overwrite the shared ref.
  const refOf = (name: keyof ModalButtonDefs) => (name === focused ? first : undefined);
  return (
    <DialogActions
      disableSpacing
      className={classes(
        'TavloModalFooter-root',
        Boolean(tertiary?.label) && 'TavloModalFooter-tertiary-wrap',
        className,
      )}
      {...others}
    >
      {tertiary?.renderCustomComponent?.()}
      {isLink(tertiary) && <ActionLink {...tertiary} ref={refOf('tertiary') as Ref<HTMLAnchorElement>} />}
      <div className="TavloModalFooter-buttons">
        {secondary && !secondary.hidden && (
          <ActionButton drawingStyle="outlined" {...secondary} ref={refOf('secondary') as Ref<HTMLButtonElement>} />
        )}
        {primary && !primary.hidden && <ActionButton {...primary} ref={refOf('primary') as Ref<HTMLButtonElement>} />}
      </div>
    </DialogActions>
  );
}

function ActionButton({ label, hidden: _, ...button }: ModalButton) {
  return <TavloButton {...button}>{label}</TavloButton>;
}

/**
 * Takes out the props that are meant for the footer. The ref stays in the rest and has to reach
 * the link, or the initial focus is lost.
 */
function ActionLink({
  label,
  hidden: _,
  renderCustomComponent: __,
  ...link
}: ModalLink & { ref: Ref<HTMLAnchorElement> }) {
  return (
    <TavloLink mode="light" {...link}>
      {label}
    </TavloLink>
  );
}
