/*
 * Turns window policies into calls on macOS: levels, full-screen ability, the dock icon, and how a
 * window or the whole suite takes or gives up the foreground. Bringing a window forward and
 * activating the suite are separate steps here, and the methods for the menu combine them
 * depending on how it was opened. The workspace manager is optional: it carries out the
 * deactivation and supplies the Space details for traces. Apart from `deactivateApp`, which waits
 * for a timer, the methods act at once.
 */
import { type ShellWindow, shell } from '#platform/shell';
import { type GovernanceAdapter, type MenuForegroundOptions, type Registry, setAlwaysOnTop } from './adapter.ts';
import type { MacWorkspaceManager } from './mac-workspace-manager.ts';
import type { WindowPolicy } from './policies.ts';
import { tracesWorkspace, traceWorkspace } from './workspace-diagnostics.ts';

/**
 * The rules of the suite's windows on macOS, where a panel may have the focus while another application is in front.
 */
export class MacAdapter implements GovernanceAdapter {
  readonly #workspace: MacWorkspaceManager | undefined;

  constructor(workspace?: MacWorkspaceManager) {
    this.#workspace = workspace;
  }

  applyLevel(window: ShellWindow, policy: WindowPolicy): void {
    if (!window.destroyed) setAlwaysOnTop(window, policy.mac.alwaysOnTop);
  }

  /**
   * Shows a window on all Spaces, above other applications in full screen. Such a window can't be in full screen
   * itself.
   */
  applyWorkspacePolicy(window: ShellWindow, policy: WindowPolicy, force = false): void {
    if (window.destroyed || !policy.mac.visibleOnAllWorkspaces) return;
    // Windows in any other mode keep their ability to enter full screen and only leave a trace.
    if (policy.mac.workspaceMode !== 'panel') {
      this.#traceWindow('normal-window-policy-skipped', window, policy, force);
      return;
    }
    this.#traceWindow('before-panel-policy', window, policy, force);
    window.change({ fullScreenable: false });
    this.#traceWindow('after-panel-policy', window, policy, force);
  }

  reassertAllPolicies(registry: Registry): void {
    console.log(`[MacAdapter] reassertAllPolicies — ${registry.size} windows`);
    for (const { window, policy } of registry.values()) {
      this.applyLevel(window, policy);
      // The `true` marks these calls in the trace; the change to the window is the same as without
      // it.
      this.applyWorkspacePolicy(window, policy, true);
    }
  }

  requestActivation(_window?: ShellWindow, options: { steal?: boolean } = {}): void {
    shell().application.focus({ steal: options.steal ?? false });
  }

  ensureForeground(window: ShellWindow): void {
    if (window.destroyed) return;
    // A hidden window is first shown without activation, and the focus follows at the end. A
    // minimized one is left to `restore` in the next line.
    if (!window.isVisible() && !window.isMinimized()) window.showInactive();
    if (window.isMinimized()) window.restore();
    window.moveTop();
    if (!window.isFocused()) window.focus();
  }

  /** Brings the menu window to the front without changing the Space. */
  ensurePrimaryMenuForeground(window: ShellWindow, options: MenuForegroundOptions = {}): void {
    if (window.destroyed) return;
    const { preserveFocusedDockPanel = false } = options;
    if (window.isMinimized()) window.restore();
    // This has to come before the calls to `focus` below, because a window that isn't focusable
    // can't take the focus.
    window.change({ focusable: true });
    if (!window.isVisible()) {
      // The callback must run while the window is still hidden, so that what it changes is in
      // place when the window appears.
      options.beforeShowWithoutActivation?.();
      window.showInactive();
      // After a click on the dock the suite is already active, so only the window needs the focus.
      // When opened from the tray, another application may be in front and the suite has to be
      // activated as well.
      if (!preserveFocusedDockPanel) this.#activateMenuApplication(window);
      window.focus();
      return;
    }
    window.moveTop();
    if (preserveFocusedDockPanel) {
      if (!window.isFocused()) window.focus();
    } else {
      this.#activateMenuApplication(window);
      window.show();
    }
  }

  showAppIndicator(): void {
    const { application } = shell();
    // The state can be undefined, which counts as not visible here, so the icon is then requested.
    const alreadyVisible = application.dockVisible() === true;
    traceWorkspace('[MacAdapter] dock-action', () => ({
      action: alreadyVisible ? 'show-skipped-already-visible' : 'show',
      dockVisible: application.dockVisible() ?? null,
      appHidden: application.isHidden(),
    }));
    if (!alreadyVisible) application.showDock();
  }

  hideAppIndicator(): void {
    const { application } = shell();
    traceWorkspace('[MacAdapter] dock-action', () => ({
      action: 'hide',
      dockVisible: application.dockVisible() ?? null,
      appHidden: application.isHidden(),
    }));
    application.hideDock();
  }

  flashToFront(): void {}

  resetTransientAlwaysOnTop(): void {}

  /** Gives up the foreground after the current event was handled. */
  deactivateApp(): void {
    setTimeout(() => {
      const { application } = shell();
      // Read before the deactivation, so that the trace can show whether it changed the hidden
      // state.
      const appHiddenBefore = application.isHidden();
      // Without a manager the result is undefined, which the trace records as null. The manager's
      // own lines reach the console only while tracing is on.
      const deactivated = this.#workspace?.deactivateApp(tracesWorkspace() ? console.log : () => {});
      traceWorkspace('[MacAdapter] deactivate-app', () => ({
        managerAvailable: this.#workspace !== undefined,
        deactivated: deactivated ?? null,
        appHiddenBefore,
        appHiddenAfter: application.isHidden(),
        dockVisible: application.dockVisible() ?? null,
      }));
    }, 0);
  }

  #activateMenuApplication(window: ShellWindow): void {
    // A menu that already has the focus needs no activation. Otherwise the request steals the
    // foreground, since another application may hold it.
    if (!window.isFocused()) this.requestActivation(window, { steal: true });
  }

  /**
   * Records the window together with its Space state. The manager gets a log that discards its
   * lines, and any level other than `normal` counts as always on top.
   */
  #traceWindow(stage: string, window: ShellWindow, policy: WindowPolicy, force: boolean): void {
    traceWorkspace(
      '[MacAdapter] workspace-diagnostics',
      () => ({
        stage,
        force,
        policy: policy.mac,
        window: {
          id: window.id,
          bounds: window.bounds(),
          visible: window.isVisible(),
          minimized: window.isMinimized(),
          focused: window.isFocused(),
          alwaysOnTop: window.traits().level.name !== 'normal',
        },
        workspaceState: this.#workspace?.getWindowWorkspaceState(window, () => {}) ?? null,
        dockVisible: shell().application.dockVisible() ?? null,
      }),
      stage,
    );
  }
}
