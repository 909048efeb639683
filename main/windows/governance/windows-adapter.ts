import { type ShellWindow, shell, type WindowHandle } from '#platform/shell';
import { type GovernanceAdapter, type MenuForegroundOptions, type Registry, setAlwaysOnTop } from './adapter.ts';
import { ExternalFocusService } from './external-focus-service.ts';
import { ForegroundService } from './foreground-service.ts';
import type { WindowPolicy } from './policies.ts';

/** The rules for the suite's windows on Windows, and on every other system except macOS. */
export class WindowsAdapter implements GovernanceAdapter {
  readonly #foregroundService = new ForegroundService();
  readonly #externalFocusService = new ExternalFocusService(WindowsAdapter.isOwnedWindowHandle);

  static isOwnedWindowHandle(handle: WindowHandle): boolean {
    return shell()
      .windows.all()
      .some((window) => window.handle === handle);
  }

  applyLevel(window: ShellWindow, policy: WindowPolicy): void {
    if (!window.destroyed) setAlwaysOnTop(window, policy.win.alwaysOnTop);
  }

  applyWorkspacePolicy(): void {}

  reassertAllPolicies(registry: Registry): void {
    for (const { window, policy } of registry.values()) this.applyLevel(window, policy);
  }

  requestActivation(window?: ShellWindow, options: { steal?: boolean } = {}): void {
    shell().application.focus({ steal: options.steal ?? false });
    if (window && !window.destroyed) window.focus();
  }

  recoverForeground(window: ShellWindow | undefined, isStillWanted?: () => boolean): Promise<void> {
    return this.#foregroundService.recoverForeground(window, isStillWanted);
  }

  ensureForeground(window: ShellWindow): void {
    if (window.destroyed) return;
    if (window.isMinimized()) window.restore();
    if (!window.isVisible()) window.showInactive();
    window.focus();
  }

  ensurePrimaryMenuForeground(window: ShellWindow, options: MenuForegroundOptions = {}): void {
    if (window.destroyed) return;
    if (window.isMinimized()) window.restore();
    if (!window.isVisible()) {
      options.beforeShowWithoutActivation?.();
      window.showInactive();
    }
    window.focus();
  }

  captureExternalForeground(): WindowHandle | undefined {
    return this.#externalFocusService.captureForegroundWindow();
  }

  restoreExternalForeground(handle: WindowHandle | undefined): void {
    this.#externalFocusService.restoreForegroundWindow(handle);
  }

  showAppIndicator(window?: ShellWindow): void {
    if (window && !window.destroyed) window.change({ skipTaskbar: false });
  }

  hideAppIndicator(window?: ShellWindow): void {
    if (window && !window.destroyed) window.change({ skipTaskbar: true });
  }

  flashToFront(window: ShellWindow): void {
    if (window.destroyed) return;
    setAlwaysOnTop(window, { name: 'floating', relative: 0 });
    window.focus();
    setAlwaysOnTop(window, false);
  }

  resetTransientAlwaysOnTop(window?: ShellWindow): void {
    if (window && !window.destroyed) setAlwaysOnTop(window, false);
  }

  deactivateApp(): void {}
}
