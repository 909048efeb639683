import { useCallback, useEffect, useRef, useState } from 'react';
import type { Direction } from '#design';
import { useFormatter } from '#i18n';
import {
  availableDecorations,
  type ControlMode,
  type FocusIndicatorProfile,
  type InteractionInput,
  needsSafetyEdge,
  OverlayPage,
  overlayOpacity,
  useAnnouncer,
  useControlMode,
} from '#widgets/overlay';
import { RevealerOverlay } from '../cover/revealer-overlay.tsx';
import type { RevealerRemoteState } from '../cover/revealer-remote-state.ts';
import { coverAppearance, sanitizeRevealerSettings } from '../settings/revealer-settings.ts';
import { stateAnnouncementText } from './announcement.ts';
import { revealerSdk, revealerSettingsStore, revealerWindow } from './sdk.ts';
import { useRevealerSession } from './use-revealer-session.ts';

const decorations = availableDecorations();

/** The Revealer's page: a cover over the whole screen, and how to handle it. */
export function RevealerApp() {
  const formatter = useFormatter();
  const { locale, formatMessage } = formatter;
  const direction: Direction = 'ltr';
  const root = useRef<HTMLDivElement>(null);
  const settings = sanitizeRevealerSettings(revealerSettingsStore.useStore());
  const opacity = overlayOpacity(settings);

  const [isTooltipShown, setTooltipShown] = useState(true);
  const format = useCallback((state: RevealerRemoteState) => stateAnnouncementText(state, formatter), [formatter]);
  const instructions = {
    active: formatMessage({ id: 'revealer.a11y.activeInstructions' }),
    navigation: formatMessage({ id: 'revealer.a11y.navigationInstructions' }),
  };
  const announcer = useAnnouncer(format, instructions);
  const control = useControlMode(root, { direction, announcer, areKeysElsewhere: false, onButtonKey: () => {} });
  const [isReady, setReady] = useState(false);
  useEffect(() => {
    revealerSdk.initialize().then(() => setReady(true));
    return () => void revealerSdk.destroy();
  }, []);
  const session = useRevealerSession(isReady, announcer.handleStateChange);

  return (
    <OverlayPage
      name="revealer"
      locale={locale}
      direction={direction}
      root={root}
      instructions={instructions[control.mode]}
      announcements={[announcer.announcement]}
      isTooltipOpen={isTooltipShown}
      onClose={() => revealerWindow.requestClose()}
    >
      {isReady && (
        <RevealerOverlay
          {...control.canvasProps}
          {...coverAppearance(settings, decorations)}
          ariaLabel={formatMessage({ id: 'revealer.a11y.name' })}
          ariaDescribedBy={`revealer-instructions${isTooltipShown ? ' revealer-launch-tooltip' : ''}`}
          inputMode={settings.inputMode}
          arrowStepSize={settings.arrowStepSize}
          handleIndicator="none"
          tapGlow={false}
          keyboardInputEnabled={control.mode === 'active'}
          focusIndicatorProfile={focusIndicatorProfileFor({ ...control, opacity })}
          resetRequestKey={session.resetKey}
          remoteState={session.remoteState}
          onRemoteStateChange={session.handleRemoteStateChange}
          onEscape={control.leaveCanvas}
          onInteractionStart={(input) => {
            setTooltipShown(false);
            announcer.handleInteractionStart();
            control.activate(input);
          }}
        />
      )}
    </OverlayPage>
  );
}

/** The frame that shows where the keys go. On a cover that is hardly seen there always is one. */
export function focusIndicatorProfileFor(control: {
  mode: ControlMode;
  activeInput: InteractionInput;
  isCanvasFocused: boolean;
  opacity: number;
}): FocusIndicatorProfile | null {
  const needsFrame = needsSafetyEdge(control.opacity);
  if (control.mode === 'active') return needsFrame || control.activeInput === 'keyboard' ? 'active' : null;
  if (control.isCanvasFocused) return 'navigation';
  return needsFrame ? 'navigation-unfocused' : null;
}
