import {
  type DecorationChoice,
  type OverlaySettings,
  overlayAppearance,
  overlaySettingsDefaults,
  overlaySettingsReaders,
  repairSettings,
} from '#widgets/overlay';

/** Its arrow step is in pixels of the screen. */
export type RevealerSettings = OverlaySettings;

export const revealerSettingsDefaults: RevealerSettings = overlaySettingsDefaults;

/** A complete, valid record out of whatever was stored. */
export function sanitizeRevealerSettings(value: unknown): RevealerSettings {
  return repairSettings(value, revealerSettingsDefaults, overlaySettingsReaders);
}

/** The cover's look. A picture takes the place of the colour; emoji lie on it. */
export function coverAppearance(settings: RevealerSettings, available: readonly DecorationChoice[]) {
  return {
    ...overlayAppearance(settings, available, 'Revealer'),
    backgroundPatternMode: settings.backgroundStyle === 'pattern' ? ('replace' as const) : ('overlay' as const),
  };
}
