import { EngineTool } from './tools.ts';

/** Moves the view with every gesture, while the board can't be changed. */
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

  /** For scripts to override: they start to listen for input here. */
  configureReadonlyMode(): void {}

  cleanupReadonlyMode(): void {}
}
