/*
 * Turns React props into inputs for a RevealerController that runs inside an OverlayCanvas.
 * Settings and callbacks travel together in one inputs object, its setter keys paired with props
 * whose defaults are filled in here, while props that are not named here go straight to the
 * canvas. A reset is an event and not a value, so it takes another path: an effect compares the
 * request key with the last one seen and calls the controller through a ref.
 */
import { useEffect, useRef } from 'react';
import {
  type FocusIndicatorProfile,
  type ImageFit,
  type InteractionInput,
  OverlayCanvas,
  type OverlayCanvasProps,
  type OverlayInputMode,
} from '#widgets/overlay';
import type { PatternMode } from './cover-drawing.ts';
import type { RevealDirection } from './reveal-direction.ts';
import { RevealerController } from './revealer-controller.ts';
import type { RevealerRemoteState } from './revealer-remote-state.ts';

export interface RevealerOverlayProps extends OverlayCanvasProps {
  backgroundColor?: string;
  backgroundAlpha?: number;
  backgroundPattern?: string | null;
  backgroundPatternMode?: PatternMode;
  backgroundPatternFit?: ImageFit;
  direction?: RevealDirection;
  handleIndicator?: string;
  arrowStepSize?: number;
  inputMode?: OverlayInputMode;
  keyboardInputEnabled?: boolean;
  focusIndicatorProfile?: FocusIndicatorProfile | null;
  /** Each new value resets the cover, so that it covers the whole screen. */
  resetRequestKey?: number;
  remoteState?: RevealerRemoteState | null;
  onRemoteStateChange?: (state: RevealerRemoteState) => void;
  onDirectionChange?: (direction: RevealDirection) => void;
  onEscape?: () => void;
  onInteractionStart?: (input: InteractionInput) => void;
  onResetComplete?: () => void;
}

/** A cover over the whole window. */
export function RevealerOverlay({
  backgroundColor = '#1E1A28',
  backgroundAlpha = 1,
  backgroundPattern = null,
  backgroundPatternMode = 'overlay',
  backgroundPatternFit = 'tile',
  direction = 'bottom-to-top',
  handleIndicator = 'line',
  arrowStepSize = 100,
  inputMode = 'direct',
  keyboardInputEnabled = true,
  focusIndicatorProfile = null,
  resetRequestKey,
  remoteState,
  onRemoteStateChange,
  onDirectionChange,
  onEscape,
  onInteractionStart,
  onResetComplete,
  ...canvas
}: RevealerOverlayProps) {
  const controller = useRef<RevealerController>(null);
  // Starts with the key of the first render, so mounting with a key already set requests no reset.
  const lastReset = useRef(resetRequestKey);
  useEffect(() => {
    // Compares by identity, not by size: going from 3 to 4, from 4 back to 3 or from 3 to
    // undefined each requests one reset. An effect that runs again with the same key does nothing.
    if (resetRequestKey === lastReset.current) return;
    lastReset.current = resetRequestKey;
    // The key is already recorded here, so if the ref is still null, this request is dropped and
    // not repeated later.
    controller.current?.requestReset();
  }, [resetRequestKey]);
  return (
    <OverlayCanvas
      {...canvas}
      ref={controller}
      controller={RevealerController}
      inputs={{
        onRemoteStateChange,
        onDirectionChange,
        onEscape,
        onInteractionStart,
        onResetComplete,
        setBackgroundColor: backgroundColor,
        setBackgroundAlpha: backgroundAlpha,
        setPatternFit: backgroundPatternFit,
        setPatternMode: backgroundPatternMode,
        setPattern: backgroundPattern,
        setDirection: direction,
        setHandleIndicator: handleIndicator,
        setArrowStepSize: arrowStepSize,
        setInputMode: inputMode,
        setKeyboardInputEnabled: keyboardInputEnabled,
        setFocusIndicatorProfile: focusIndicatorProfile,
        setRemoteState: remoteState,
      }}
    />
  );
}
