import { colorToHex, type EngineColor, hexToColor } from '../color.ts';
import type { Background } from '../records/index.ts';
import type { BackgroundPattern, BackgroundPatternLine } from '../vocabulary.ts';
import type { Enumeration } from './handle.ts';

/** The background of a slide, as scripts see it. */
export interface EngineBackground {
  color: EngineColor;
  patternType: Enumeration<BackgroundPattern>;
  patternColor: EngineColor;
  patternSecondaryColor?: EngineColor;
  isMarginAtRight?: boolean;
  patternStepX: number;
  patternStepY: number;
  scalesContinuously: boolean;
  patternLineStyle: Enumeration<BackgroundPatternLine>;
  gradient?: { mode: Enumeration; startColor: EngineColor; endColor: EngineColor };
}

export function toApiBackground(background: Background): EngineBackground {
  const { color, pattern, patternColor, patternSecondaryColor, patternLine, gradient, ...others } = background;
  return {
    ...others,
    color: hexToColor(color),
    patternType: { value: pattern },
    patternColor: hexToColor(patternColor),
    ...(patternSecondaryColor && { patternSecondaryColor: hexToColor(patternSecondaryColor) }),
    patternLineStyle: { value: patternLine },
    ...(gradient && {
      gradient: {
        mode: { value: gradient.mode },
        startColor: hexToColor(gradient.startColor),
        endColor: hexToColor(gradient.endColor),
      },
    }),
  };
}

export function fromApiBackground(background: EngineBackground): Background {
  const { color, patternType, patternColor, patternSecondaryColor, patternLineStyle, gradient, ...others } = background;
  return {
    ...others,
    color: colorToHex(color),
    pattern: patternType.value,
    patternColor: colorToHex(patternColor),
    ...(patternSecondaryColor && { patternSecondaryColor: colorToHex(patternSecondaryColor) }),
    patternLine: patternLineStyle.value,
    ...(gradient && {
      gradient: {
        mode: gradient.mode.value,
        startColor: colorToHex(gradient.startColor),
        endColor: colorToHex(gradient.endColor),
      },
    }),
  };
}
