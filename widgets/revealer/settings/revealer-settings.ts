import {
  type DecorationChoice,
  type OverlaySettings,
  overlayAppearance,
  overlaySettingsDefaults,
  overlaySettingsReaders,
  repairSettings,
} from '#widgets/overlay';

/** `arrowStepSize` is in pixels of the screen. */
export type RevealerSettings = OverlaySettings;

export const revealerSettingsDefaults: RevealerSettings = overlaySettingsDefaults;

/** Repairs a stored record. */
export function sanitizeRevealerSettings(value: unknown): RevealerSettings {
  return repairSettings(value, revealerSettingsDefaults, overlaySettingsReaders);
}

/** The appearance of the cover. An image replaces the colour, but emoji are drawn on it. */
export function coverAppearance(settings: RevealerSettings, available: readonly DecorationChoice[]) {
  return {
    ...overlayAppearance(settings, available, 'Revealer'),
    backgroundPatternMode: settings.backgroundStyle === 'pattern' ? ('replace' as const) : ('overlay' as const),
  };
}
