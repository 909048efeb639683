import { type ShellWindow, shell } from '#platform/shell';

/** Makes the suite's title bars dark while this window is visible, because its page is dark. */
export function darkenTitleBars(window: ShellWindow): void {
  const { application } = shell();
  application.setTheme('dark');
  window.on('show', () => application.setTheme('dark'));
  window.on('hide', () => application.setTheme('system'));
  window.once('closed', () => application.setTheme('system'));
}
