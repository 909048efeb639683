import type { GestureManager } from '#gestures';
import { EngineClassExtension, type MethodExtensions } from '../engine-class-extension.ts';
import type { WhiteboardSDK } from '../whiteboard-sdk.ts';

/** The script half of a tool: it listens to the canvas while the engine has the tool on, and calls the engine's half. */
export abstract class ToolExtension extends EngineClassExtension {
  protected readonly gestureManager: GestureManager;

  constructor(sdk: WhiteboardSDK, gestureManager: GestureManager) {
    super(sdk);
    this.gestureManager = gestureManager;
  }

  abstract didTurnOnOrResume(): void;
  abstract willTurnOffOrSuspend(): void;

  /** The engine's half is up before any input can reach it, and goes when none can any more. */
  override wasmMethodExtensions(): MethodExtensions {
    return {
      didTurnOnOrResume: () => {
        this.callExtensionParentMethod('didTurnOnOrResume');
        this.didTurnOnOrResume();
      },
      willTurnOffOrSuspend: () => {
        this.willTurnOffOrSuspend();
        this.callExtensionParentMethod('willTurnOffOrSuspend');
      },
    };
  }
}
