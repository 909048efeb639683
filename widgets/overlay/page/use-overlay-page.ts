import { useRef } from 'react';
import { useWidgetLocale } from '#i18n/widgets';
import type { Announcer } from './use-announcer.ts';
import { useControlMode } from './use-control-mode.ts';
import { useSettingsDialog } from './use-settings-dialog.ts';

interface Options {
  announcer: Pick<Announcer<never>, 'announceActiveMode' | 'announceNavigationMode'>;
  /** Whether the settings open at the last used tab. Otherwise at the first one. */
  keepsTab: boolean;
  /** Called when the teacher changes the mode by keyboard. */
  onUse?: () => void;
}

/** The state of an overlay's page: the control mode, the settings dialog, the language and the text direction. */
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
