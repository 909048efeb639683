/** State of the closing menu, which several focus rules need. */
export interface MenuClosing {
  /** The menu was closed, but its page hasn't reported the end of the animation yet. */
  menuDismissalPending: boolean;
  /** macOS: a widget window was minimized or closed while the menu was open or closing. */
  widgetMinimizedDuringMenuDismissal: boolean;
}
