import { EngineTool } from './tools.ts';

/** Moves the board under the hand while nothing else may happen to it. */
export class ZoomTool extends EngineTool {
  #isConfigured = false;

  override turnedOn(): void {
    this.#isConfigured = true;
    this.configureReadonlyMode();
  }

  override willTurnOffOrSuspend(): void {
    super.willTurnOffOrSuspend();
    if (this.#isConfigured) this.cleanupReadonlyMode();
    this.#isConfigured = false;
  }

  /** For the script's half, which begins to listen here. */
  configureReadonlyMode(): void {}

  cleanupReadonlyMode(): void {}
}
