/** The state of the suite's other windows when the menu closes. */
export interface ChildWindowVisibility {
  /** A window that may get the focus back is visible. */
  hasOtherVisibleQtsWindow: boolean;
  /** Such a window is visible and belongs to the lesson, not to the suite itself. */
  hasVisibleTransientQtsWindow: boolean;
  hasOtherMinimizedQtsWindow: boolean;
  /** A Spinner, Timer or widget is still opening. */
  hasPendingGuestPanel: boolean;
  hasFocusedAuxiliaryWindow: boolean;
}

export interface MenuDismissal {
  /** A window of the suite has just got the focus back. */
  hasRestoredFocus: boolean;
  /** The application that was in front is known. */
  hasCapturedExternalFocusTarget: boolean;
  /** The window of the suite that had the focus before a widget can get it back. */
  auxiliaryPredecessorUsable: boolean;
  state: ChildWindowVisibility;
}

export type MenuDismissFocus = 'explicit-qts-window-already-restored' | 'keep-qts-foreground' | 'restore-external-app';

/** Decides who gets the focus when the menu closes. */
export function decideMenuDismissFocus(dismissal: MenuDismissal): MenuDismissFocus {
  const { hasRestoredFocus, hasCapturedExternalFocusTarget, auxiliaryPredecessorUsable, state } = dismissal;
  if (hasRestoredFocus) return 'explicit-qts-window-already-restored';
  if (state.hasPendingGuestPanel) return 'keep-qts-foreground';
  const staysInSuite =
    !hasCapturedExternalFocusTarget ||
    state.hasVisibleTransientQtsWindow ||
    state.hasFocusedAuxiliaryWindow ||
    auxiliaryPredecessorUsable;
  return state.hasOtherVisibleQtsWindow && staysInSuite ? 'keep-qts-foreground' : 'restore-external-app';
}

export function hasNoVisibleQtsWindow(state: ChildWindowVisibility): boolean {
  return !state.hasOtherVisibleQtsWindow && !state.hasVisibleTransientQtsWindow && !state.hasPendingGuestPanel;
}
