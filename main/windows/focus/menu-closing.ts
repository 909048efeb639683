/** What hangs on the end of the menu's slide. Several rules of the focus look at it. */
export interface MenuClosing {
  /** The menu was dismissed, and its page has not reported the end of the slide yet. */
  menuDismissalPending: boolean;
  /** macOS: a widget window went while the menu was open or closing. */
  widgetMinimizedDuringMenuDismissal: boolean;
}
