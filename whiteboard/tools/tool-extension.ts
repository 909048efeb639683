import type { GestureManager } from '#gestures';
import { EngineClassExtension, type MethodExtensions } from '../engine-class-extension.ts';
import type { WhiteboardSDK } from '../whiteboard-sdk.ts';

/**
 * The script's half of a tool. While the engine has the tool turned on, it listens to the canvas and calls the engine's
 * half.
 */
export abstract class ToolExtension extends EngineClassExtension {
  protected readonly gestureManager: GestureManager;

  constructor(sdk: WhiteboardSDK, gestureManager: GestureManager) {
    super(sdk);
    this.gestureManager = gestureManager;
  }

  abstract didTurnOnOrResume(): void;
  abstract willTurnOffOrSuspend(): void;

  /** The engine's half is turned on first and turned off last, so that it never gets input while it is off. */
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
