import { IpcChannel, WindowEventChannel } from '#bridge';
import { LogLevel } from '#common';
import type { ShellWindow } from '#platform/shell';
import { tracesWorkspace } from '../governance/workspace-diagnostics.ts';
import { sendConsoleLine } from '../window-events.ts';
import type { MainWindow } from './main-window.ts';

/** macOS: the menu closes when its window loses the focus, and opens when the window gets the focus again. */
export function followMacFocus(menu: MainWindow, window: ShellWindow): void {
  const { governance } = menu;
  window.on('blur', () => {
    const isMenuOpen = governance.getState() === 'menuOpen';
    if (governance.getTransientFlags().shouldSuppressFocus) {
      if (!tracesWorkspace()) return;
      const record = JSON.stringify({ timestamp: Date.now(), isMenuOpen });
      sendConsoleLine(menu, `[WindowEventsMac] blur-suppressed-during-focus-grace ${record}`, LogLevel.INFO);
    } else if (isMenuOpen) menu.emit('close-menu', 'blur');
  });
  window.on('focus', () => {
    if (governance.consumeSpaceChanging() || governance.getTransientFlags().shouldSuppressFocus) return;
    if (governance.getState() === 'menuOpen' || menu.handsFocusOn()) return;
    menu.emit('focus-open-requested');
    menu.sendEvent(WindowEventChannel.MENU, IpcChannel.OPEN_MENU_FOR_FOCUS_OR_RESTORE, { isFocus: true });
  });
}
