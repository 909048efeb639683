import type { ShellWindow } from '#platform/shell';
import { isOnScreen } from './zt-focus-restorer.ts';

/** Another application, and on which Space it was seen. After a change of Spaces it may not be visible. */
interface ApplicationTarget {
  processId: number;
  spaceGeneration: number;
}

export interface ExternalFocusDependencies {
  getFrontmostExternalApplicationProcessId(): number | undefined;
  activateApplicationProcess(processId: number): boolean;
  ensureApplicationIsActive(): void;
  deactivateApp(): void;
  getZTWindow(): ShellWindow | undefined;
  isWindowOnActiveSpace(window: ShellWindow): boolean;
  onZTSpaceChanged(): void;
  log(text: string): void;
}

/**
 * macOS: remembers which other application the teacher has used, and activates it again when the suite no longer needs
 * the focus.
 */
export class ExternalFocusReturnCoordinator {
  readonly #dependencies: ExternalFocusDependencies;
  #lastExternalApplicationTarget: ApplicationTarget | undefined;
  #externalFocusReturnTarget: ApplicationTarget | undefined;
  #spaceGeneration = 0;
  #ztFocusDisabledForSpace = false;

  constructor(dependencies: ExternalFocusDependencies) {
    this.#dependencies = dependencies;
  }

  hasExternalFocusReturnTarget(): boolean {
    return this.#externalFocusReturnTarget !== undefined;
  }

  isExternalApplicationFrontmost(): boolean {
    return this.#dependencies.getFrontmostExternalApplicationProcessId() !== undefined;
  }

  handleExternalApplicationActivated(processId: number | undefined): void {
    if (processId === undefined) return;
    this.#lastExternalApplicationTarget = this.#seenNow(processId);
    if (this.#externalFocusReturnTarget?.processId !== processId) {
      this.invalidateExternalFocusReturnTarget('external-application-activated');
    }
  }

  handleSpaceChanged(): void {
    this.#spaceGeneration += 1;
    this.#lastExternalApplicationTarget = undefined;
    this.invalidateExternalFocusReturnTarget('space-changed');
    this.#dependencies.onZTSpaceChanged();
  }

  refreshLastExternalApplicationTarget(source: string): ApplicationTarget | undefined {
    const processId = this.#dependencies.getFrontmostExternalApplicationProcessId();
    if (processId === undefined) return undefined;
    const target = this.#seenNow(processId);
    this.#lastExternalApplicationTarget = target;
    this.#log('last-target-refreshed', { source, ...target });
    return target;
  }

  captureExternalFocusReturnTarget(source: string): void {
    const fresh = this.refreshLastExternalApplicationTarget(source);
    const target = fresh ?? this.#lastExternalApplicationTarget;
    if (target?.spaceGeneration !== this.#spaceGeneration) {
      this.#externalFocusReturnTarget = undefined;
      this.#log('target-unavailable', { source });
      return;
    }
    this.#capture(target, source, fresh ? 'frontmostApplication' : 'same-space-observer');
  }

  /** Returns whether another application is in front. */
  captureExternalFocusReturnTargetIfFrontmost(source: string): boolean {
    const target = this.refreshLastExternalApplicationTarget(source);
    if (target) this.#capture(target, source, 'frontmostApplication');
    else this.#log('capture-skipped-not-external', { source });
    return target !== undefined;
  }

  /**
   * `cooperative`: the suite has the focus and gives it up in any case, even if the other application can't be
   * activated.
   */
  restoreExternalApplicationFocus(cooperative: boolean): void {
    const currentSpaceGeneration = this.#spaceGeneration;
    const last = this.#lastExternalApplicationTarget;
    const target =
      this.#externalFocusReturnTarget ?? (last?.spaceGeneration === currentSpaceGeneration ? last : undefined);
    this.#externalFocusReturnTarget = undefined;
    const { activateApplicationProcess, ensureApplicationIsActive, deactivateApp } = this.#dependencies;
    if (target?.spaceGeneration !== currentSpaceGeneration) {
      if (target) {
        const targetSpaceGeneration = target.spaceGeneration;
        this.#log('restore-skipped-space-mismatch', { targetSpaceGeneration, currentSpaceGeneration });
      } else this.#log('restore-skipped-target-unavailable', { currentSpaceGeneration });
      if (cooperative) deactivateApp();
      return;
    }
    const { processId } = target;
    if (!cooperative) {
      this.#log('restore-attempted', { processId, activated: activateApplicationProcess(processId) });
      return;
    }
    ensureApplicationIsActive();
    this.#log('restore-cooperative-activation', { processId, currentSpaceGeneration });
    const activated = activateApplicationProcess(processId);
    this.#log('restore-cooperative-activation-complete', { processId, activated });
    if (!activated) deactivateApp();
  }

  invalidateExternalFocusReturnTarget(reason: string): void {
    if (!this.#externalFocusReturnTarget) return;
    this.#log('target-invalidated', { reason, processId: this.#externalFocusReturnTarget.processId });
    this.#externalFocusReturnTarget = undefined;
  }

  /**
   * Makes the whiteboard unfocusable while it is on another Space. Otherwise its focus would switch the teacher to that
   * Space.
   */
  reconcileZTFocusOnSpaceChange(): void {
    const { getZTWindow, isWindowOnActiveSpace } = this.#dependencies;
    const window = getZTWindow();
    if (!window || !isOnScreen(window)) return;
    if (isWindowOnActiveSpace(window)) {
      if (this.#ztFocusDisabledForSpace) window.change({ focusable: true });
      this.#ztFocusDisabledForSpace = false;
    } else if (window.isFocused()) {
      window.change({ focusable: false });
      window.blur();
      this.#ztFocusDisabledForSpace = true;
    }
  }

  #capture(target: ApplicationTarget, source: string, capturedFrom: string): void {
    this.#lastExternalApplicationTarget = target;
    this.#externalFocusReturnTarget = target;
    this.#log('target-captured', { source, ...target, capturedFrom });
  }

  #seenNow(processId: number): ApplicationTarget {
    return { processId, spaceGeneration: this.#spaceGeneration };
  }

  #log(stage: string, fields: Readonly<Record<string, unknown>>): void {
    const record = { stage, timestamp: Date.now(), ...fields };
    this.#dependencies.log(`[WindowManager] external-focus-return ${JSON.stringify(record)}`);
  }
}
