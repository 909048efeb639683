/*
 * Wraps the spotlight controller in a React component. The props get their defaults here and go to
 * OverlayCanvas as inputs whose keys match the controller's method names, such as setShape. The
 * component holds no state of its own: changes that start on the canvas, such as a new shape or a
 * request to close, come back through the callbacks.
 */
import { useMemo } from 'react';
import type { Rect } from '#common';
import {
  type FocusIndicatorProfile,
  focusColours,
  type ImageFit,
  type InteractionInput,
  OverlayCanvas,
  type OverlayCanvasProps,
} from '#widgets/overlay';
import { DEFAULT_ARROW_STEP, SpotlightController, type SpotlightInputMode } from './spotlight-controller.ts';
import type { SpotlightRemoteState, SpotlightShape } from './spotlight-remote-state.ts';

export interface SpotlightOverlayProps extends OverlayCanvasProps {
  backgroundColor?: string;
  /**
   * From 0 to 1. Colour and pattern are painted one after the other with this opacity, so at 0.7
   * an opaque pattern over the colour leaves 0.3 * 0.3 = 0.09 of the screen visible.
   */
  backgroundAlpha?: number;
  backgroundPattern?: string | null;
  backgroundPatternFit?: ImageFit;
  arrowStepSize?: number;
  hoverEnabled?: boolean;
  /**
   * The default is "preview" here, although the controller itself starts in "direct".
   */
  inputMode?: SpotlightInputMode;
  /**
   * Gestures and remote states can change the shape too. They report it through onShapeChange, so
   * the owner can keep this prop in step.
   */
  shape?: SpotlightShape;
  /** If undefined, the spot keeps its size. */
  apertureSize?: number;
  /**
   * With null there is no edge line, and the blur has no effect.
   */
  apertureEdgeColor?: string | null;
  apertureEdgeBlur?: number;
  showSafetyEdge?: boolean;
  showFocusIndicator?: boolean;
  focusIndicatorStyle?: FocusIndicatorProfile;
  focusIndicatorColor?: string;
  focusIndicatorUnderlayColor?: string;
  animateKeyboardMovement?: boolean;
  keyboardInputEnabled?: boolean;
  allowShapeToggleGestures?: boolean;
  allowDoubleTapClose?: boolean;
  keepInBounds?: boolean;
  /** An area that something above the canvas covers, so the spot would be hidden there. */
  coveredArea?: Rect | null;
  remoteState?: SpotlightRemoteState | null;
  onRemoteStateChange?: (state: SpotlightRemoteState) => void;
  onInteractionStart?: (input: InteractionInput) => void;
  onShapeChange?: (shape: SpotlightShape) => void;
  onClose?: () => void;
  /**
   * If set, it gets the Escape key in place of onClose.
   */
  onEscape?: () => void;
}

/** The darkened screen with its spot. Covers the whole window. */
export function SpotlightOverlay({
  backgroundColor = '#1E1A28',
  backgroundAlpha = 1,
  backgroundPattern = null,
  backgroundPatternFit = 'tile',
  arrowStepSize = DEFAULT_ARROW_STEP,
  hoverEnabled = false,
  inputMode = 'preview',
  shape = 'circle',
  apertureSize,
  apertureEdgeColor = null,
  apertureEdgeBlur = 0,
  showSafetyEdge = false,
  showFocusIndicator = false,
  focusIndicatorStyle = 'active',
  focusIndicatorColor = focusColours.middle,
  focusIndicatorUnderlayColor = focusColours.underlay,
  animateKeyboardMovement = false,
  keyboardInputEnabled = true,
  allowShapeToggleGestures = true,
  allowDoubleTapClose = true,
  keepInBounds = false,
  coveredArea = null,
  remoteState,
  onRemoteStateChange,
  onInteractionStart,
  onShapeChange,
  onClose,
  onEscape,
  ...canvas
}: SpotlightOverlayProps) {
  // Keeps the same object while colour and blur stay the same. A new one on each render would look
  // like a change to code that compares by identity, and setApertureEdge redraws the whole canvas.
  const edge = useMemo(
    () => (apertureEdgeColor === null ? null : { colour: apertureEdgeColor, blur: apertureEdgeBlur }),
    [apertureEdgeColor, apertureEdgeBlur],
  );
  // The remaining canvas props are spread first, so they can't replace the controller or the
  // inputs.
  return (
    <OverlayCanvas
      {...canvas}
      controller={SpotlightController}
      inputs={{
        onRemoteStateChange,
        onInteractionStart,
        onShapeChange,
        onClose,
        onEscape,
        setBackgroundColor: backgroundColor,
        setBackgroundAlpha: backgroundAlpha,
        setPatternFit: backgroundPatternFit,
        setPattern: backgroundPattern,
        setArrowStepSize: arrowStepSize,
        setHoverEnabled: hoverEnabled,
        setInputMode: inputMode,
        setKeepInBounds: keepInBounds,
        setCoveredArea: coveredArea,
        setShape: shape,
        setApertureSize: apertureSize,
        setApertureEdge: edge,
        setSafetyEdgeVisible: showSafetyEdge,
        setFocusIndicatorVisible: showFocusIndicator,
        setFocusIndicatorStyle: focusIndicatorStyle,
        setFocusIndicatorColor: focusIndicatorColor,
        setFocusIndicatorUnderlayColor: focusIndicatorUnderlayColor,
        setAnimateKeyboardMovement: animateKeyboardMovement,
        setKeyboardInputEnabled: keyboardInputEnabled,
        setAllowShapeToggleGestures: allowShapeToggleGestures,
        setAllowDoubleTapClose: allowDoubleTapClose,
        setRemoteState: remoteState,
      }}
    />
  );
}
