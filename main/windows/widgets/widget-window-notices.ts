import type { ShellWindow } from '#platform/shell';

/** Events of widget windows, for the code that manages the focus. */
export interface WidgetWindowNotices {
  /** The window was raised above the other widgets. */
  handleWidgetLayerChanged(window: ShellWindow): void;
  /** A widget that covers the display, such as a curtain, has got the focus. */
  handleOverlayFocused(window: ShellWindow): void;
  handleWidgetOpening(window: ShellWindow): void;
  handleWidgetFocused(): void;
  handleWidgetRestoreRequested(): void;
  handleWidgetMinimized(window: ShellWindow): void;
  handleWidgetClosed(window: ShellWindow): void;
}
