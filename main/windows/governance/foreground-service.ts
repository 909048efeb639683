import { pause } from '#common';
import { type ShellWindow, shell } from '#platform/shell';

/** Windows ignores a request for the foreground while it is changing it. */
const SETTLING_TIME = 150;

/** Makes sure that one of the suite's windows really is in the foreground, which Windows often refuses. */
export class ForegroundService {
  async recoverForeground(window: ShellWindow | undefined, isStillWanted = () => true): Promise<void> {
    if (!window || window.destroyed) return;
    await pause(SETTLING_TIME);
    // A window that was minimized meanwhile has made room for another program, for example the browser with a sign-in.
    if (window.destroyed || window.isMinimized() || !isStillWanted()) return;
    try {
      window.moveTop();
      if (this.#takeForeground(window)) window.page.focus();
      else this.#fallbackToDeskhost(window);
    } catch (error) {
      console.warn('WindowManager=>Win32 force-focus exception:', error);
      this.#fallbackToDeskhost(window);
    }
  }

  /** Tries twice, because Windows may refuse the first request. */
  #takeForeground({ handle }: ShellWindow): boolean {
    const { desktop } = shell();
    const taken = desktop.bringForward(handle) || desktop.bringForward(handle);
    console.log(`[WIN] SetForegroundWindow HWND=0x${handle.toString(16)} result=${taken}`);
    return taken;
  }

  #fallbackToDeskhost(window: ShellWindow): void {
    shell().application.focus({ steal: true });
    window.focus();
    window.page.focus();
    console.log('[WIN] Deskhost fallback done');
  }
}
