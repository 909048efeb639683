/** What the suite's windows beside the menu look like when the menu closes. */
export interface ChildWindowVisibility {
  /** One that may get the focus back is on the screen. */
  hasOtherVisibleQtsWindow: boolean;
  /** Such a one that belongs to the lesson, not to the suite itself. */
  hasVisibleTransientQtsWindow: boolean;
  hasOtherMinimizedQtsWindow: boolean;
  /** A Spinner, Timer or widget that is still opening. */
  hasPendingGuestPanel: boolean;
  hasFocusedAuxiliaryWindow: boolean;
}

export interface MenuDismissal {
  /** A window of the suite has just got the focus back. */
  hasRestoredFocus: boolean;
  /** It is known which application was in front. */
  hasCapturedExternalFocusTarget: boolean;
  /** The window of the suite that had the focus before a widget took it can take it again. */
  auxiliaryPredecessorUsable: boolean;
  state: ChildWindowVisibility;
}

export type MenuDismissFocus = 'explicit-qts-window-already-restored' | 'keep-qts-foreground' | 'restore-external-app';

/** Who gets the focus that the menu gives away. */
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
