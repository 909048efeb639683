import type { ImageFit } from '../canvas/image-layer.ts';
import { type DecorationChoice, decorationTile, resolveDecoration } from './decorations.ts';
import { type OverlaySettings, overlayOpacity } from './overlay-settings.ts';
import { patternAssets } from './patterns.ts';

export interface OverlayAppearance {
  backgroundColor: string;
  backgroundAlpha: number;
  /** Address of an image. */
  backgroundPattern: string | null;
  backgroundPatternFit: ImageFit;
}

/** Shown until the pattern's image has loaded. */
const PATTERN_GROUND = '#F2F2F2';

/** Below this opacity an overlay is hardly visible, so it gets a frame. */
export const SAFETY_EDGE_THRESHOLD = 0.2;

/** Converts the settings to the props of an overlay. `available` are the decorations that this computer can draw. */
export function overlayAppearance(
  settings: OverlaySettings,
  available: readonly DecorationChoice[],
  overlay: string,
): OverlayAppearance {
  const backgroundAlpha = overlayOpacity(settings);
  if (settings.backgroundStyle === 'pattern') {
    return {
      backgroundColor: PATTERN_GROUND,
      backgroundAlpha,
      backgroundPattern: patternAssets[settings.pattern].backdropUrl,
      backgroundPatternFit: 'cover',
    };
  }
  const decoration = resolveDecoration(settings.decoration, available);
  return {
    backgroundColor: settings.backgroundColor,
    backgroundAlpha,
    backgroundPattern: decoration && decorationTile(decoration, overlay),
    backgroundPatternFit: 'tile',
  };
}

export function needsSafetyEdge(opacity: number): boolean {
  return opacity < SAFETY_EDGE_THRESHOLD;
}
