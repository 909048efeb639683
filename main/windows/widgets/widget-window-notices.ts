import type { ShellWindow } from '#platform/shell';

/** What happens to widget windows, for whoever decides where the focus goes. */
export interface WidgetWindowNotices {
  /** The window has come to the front of its kind. */
  handleWidgetLayerChanged(window: ShellWindow): void;
  handleWidgetOpening(window: ShellWindow): void;
  handleWidgetFocused(): void;
  handleWidgetRestoreRequested(): void;
  handleWidgetMinimized(window: ShellWindow): void;
  handleWidgetClosed(window: ShellWindow): void;
}
