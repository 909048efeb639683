/*
 * Converts a slide's background between the engine's form and the form the modules use. The engine
 * wraps enum values in objects, whereas here they are bare, and each colour outside the gradient
 * also gets a hex text. The two functions are inverse to each other except for the hex texts,
 * which are derived and never sent back.
 */
import {
  BackgroundPattern,
  BackgroundPatternLine,
  colorToHex,
  type EngineBackground,
  type EngineColor,
  white,
  whiteHex,
} from '#platform/engine';

/** The background of a slide, with each colour as a record and as a text. */
export interface SlideBackground {
  backgroundColor: EngineColor;
  /**
   * Derived from `backgroundColor`. Changing only this text doesn't reach the engine, because
   * `toEngineBackground` reads the colour records. The same holds for the other hex fields.
   */
  backgroundColorHex: string;
  pattern: BackgroundPattern;
  patternColor: EngineColor;
  patternColorHex: string;
  patternSecondaryColor?: EngineColor;
  patternSecondaryColorHex?: string;
  /** Whether a margin line is at the right edge, for languages that are written from right to left. */
  isMarginAtRight?: boolean;
  patternStepX: number;
  patternStepY: number;
  scalesContinuously: boolean;
  patternLine: BackgroundPatternLine;
  gradient?: { mode: number; startColor: EngineColor; endColor: EngineColor };
}

/**
 * Shared by all callers that have no background, so it is frozen. Copy it to change something.
 */
export const defaultSlideBackground: Readonly<SlideBackground> = Object.freeze({
  backgroundColor: white,
  backgroundColorHex: whiteHex,
  pattern: BackgroundPattern.Solid,
  patternColor: white,
  patternColorHex: whiteHex,
  patternStepX: 40,
  patternStepY: 40,
  scalesContinuously: false,
  patternLine: BackgroundPatternLine.Solid,
});

/**
 * Optional parts are spread in only if they are set, so a missing secondary colour leaves out both
 * of its keys instead of storing undefined. A false `isMarginAtRight` is left out as well.
 */
export function fromEngineBackground(background: EngineBackground | undefined): SlideBackground {
  if (!background) return defaultSlideBackground;
  const { color, patternType, patternColor, patternSecondaryColor: secondary, patternLineStyle, gradient } = background;
  const { isMarginAtRight, patternStepX, patternStepY, scalesContinuously } = background;
  return {
    backgroundColor: color,
    backgroundColorHex: colorToHex(color),
    pattern: patternType.value,
    patternColor,
    patternColorHex: colorToHex(patternColor),
    ...(secondary && { patternSecondaryColor: secondary, patternSecondaryColorHex: colorToHex(secondary) }),
    ...(isMarginAtRight && { isMarginAtRight }),
    patternStepX,
    patternStepY,
    scalesContinuously,
    patternLine: patternLineStyle.value,
    ...(gradient && { gradient: { ...gradient, mode: gradient.mode.value } }),
  };
}

/**
 * A gradient with mode 1 becomes one with mode `{ value: 1 }`, with its colours unchanged.
 */
export function toEngineBackground(background: SlideBackground): EngineBackground {
  const { backgroundColor, pattern, patternColor, patternSecondaryColor, patternLine, gradient } = background;
  const { isMarginAtRight, patternStepX, patternStepY, scalesContinuously } = background;
  return {
    color: backgroundColor,
    patternType: { value: pattern },
    patternColor,
    ...(patternSecondaryColor && { patternSecondaryColor }),
    ...(isMarginAtRight && { isMarginAtRight }),
    patternStepX,
    patternStepY,
    scalesContinuously,
    patternLineStyle: { value: patternLine },
    ...(gradient && { gradient: { ...gradient, mode: { value: gradient.mode } } }),
  };
}
