import { shell } from '#platform/shell';
import { traceWorkspace } from '../governance/workspace-diagnostics.ts';

const MAC_WORKSPACE_RECOVERY_DELAY_MS = 1100;

/**
 * macOS loses a window's Space settings when displays are added or removed. They are applied again once the displays
 * are stable.
 */
export class WorkspaceRecovery {
  readonly #reassert: () => void;
  #isArmed = false;
  #timer: ReturnType<typeof setTimeout> | undefined;

  constructor(reassert: () => void) {
    this.#reassert = reassert;
  }

  /** Called for every display event. Only added, removed or changed displays start the recovery. */
  onDisplayEvent(topologyChanged: boolean): void {
    if (shell().platform !== 'darwin') return;
    this.#isArmed ||= topologyChanged;
    if (!this.#isArmed) return;
    if (this.#timer) trace('workspace-recovery-cancelled');
    clearTimeout(this.#timer);
    trace('workspace-recovery-scheduled', { delay: MAC_WORKSPACE_RECOVERY_DELAY_MS });
    this.#timer = setTimeout(() => {
      this.stop();
      trace('workspace-recovery-before-reassert');
      this.#reassert();
      trace('workspace-recovery-after-reassert');
    }, MAC_WORKSPACE_RECOVERY_DELAY_MS);
  }

  stop(): void {
    clearTimeout(this.#timer);
    this.#timer = undefined;
    this.#isArmed = false;
  }
}

function trace(stage: string, details = {}): void {
  traceWorkspace('[MainWindow] workspace-diagnostics', () => ({ stage, details }), stage);
}
