import { useRef } from 'react';
import { useWidgetLocale } from '#i18n/widgets';
import type { Announcer } from './use-announcer.ts';
import { useControlMode } from './use-control-mode.ts';
import { useSettingsDialog } from './use-settings-dialog.ts';

interface Options {
  announcer: Pick<Announcer<never>, 'announceActiveMode' | 'announceNavigationMode'>;
  /** The settings open where they were left, else on their first tab. */
  keepsTab: boolean;
  /** Called whenever the keyboard is used for a change of mode. */
  onUse?: () => void;
}

/** What an overlay's page knows of itself: who has the keys, whether the settings are open, and which way it reads. */
export function useOverlayPage({ announcer, keepsTab, onUse }: Options) {
  const { locale, isRtl } = useWidgetLocale();
  const direction = isRtl ? ('rtl' as const) : ('ltr' as const);
  const root = useRef<HTMLDivElement>(null);
  const settings = useSettingsDialog({ keepsTab });
  const control = useControlMode(root, {
    direction,
    announcer,
    onUse,
    areKeysElsewhere: settings.openInput !== null,
    onButtonKey: settings.noteKey,
  });
  return { locale, direction, root, settings, control };
}

export type OverlayPageState = ReturnType<typeof useOverlayPage>;
