import { useCallback, useEffect, useRef, useState } from 'react';
import type { Direction } from '#design';
import { useFormatter } from '#i18n';
import {
  availableDecorations,
  needsSafetyEdge,
  OverlayPage,
  overlayAppearance,
  overlayOpacity,
  useAnnouncer,
  useControlMode,
} from '#widgets/overlay';
import { SpotlightOverlay } from '../aperture/spotlight-overlay.tsx';
import type { SpotlightRemoteState } from '../aperture/spotlight-remote-state.ts';
import { arrowStepPixels, INITIAL_APERTURE_SIZE, sanitizeSpotlightSettings } from '../settings/spotlight-settings.ts';
import { spotlightAnnouncementText } from './announcement.ts';
import { spotlightSdk, spotlightSettingsStore, spotlightWindow } from './sdk.ts';
import { useSpotlightSession } from './use-spotlight-session.ts';

const decorations = availableDecorations();
/** A full screen's worth of fine pixels is too much for the graphics of most panels. */
const maxDpr = /android/i.test(navigator.userAgent) ? 1 : 2;

/** The Spotlight's page: a darkened screen with one spot in the light, and how to handle it. */
export function SpotlightApp() {
  const formatter = useFormatter();
  const { locale, formatMessage } = formatter;
  const direction: Direction = 'ltr';
  const root = useRef<HTMLDivElement>(null);
  const settings = sanitizeSpotlightSettings(spotlightSettingsStore.useStore());

  const [isReady, setReady] = useState(false);
  useEffect(() => {
    spotlightSdk.initialize().then(() => setReady(true));
    return () => void spotlightSdk.destroy();
  }, []);
  const session = useSpotlightSession(isReady, settings.shape);

  const format = useCallback((state: SpotlightRemoteState) => spotlightAnnouncementText(state, formatter), [formatter]);
  const instructions = {
    active: formatMessage({ id: 'spotlight.a11y.activeInstructions' }),
    navigation: formatMessage({ id: 'spotlight.a11y.navigationInstructions' }),
  };
  const announcer = useAnnouncer(format, instructions);
  const control = useControlMode(root, {
    direction,
    announcer,
    areKeysElsewhere: false,
    onButtonKey: () => {},
    onUse: session.handleInteractionStart,
  });

  const close = () => spotlightWindow.requestClose();
  const screen = { width: window.innerWidth, height: window.innerHeight };
  return (
    <OverlayPage
      name="spotlight"
      locale={locale}
      direction={direction}
      root={root}
      instructions={instructions[control.mode]}
      announcements={[announcer.announcement]}
      isTooltipOpen={session.showLaunchTooltip}
      onClose={close}
    >
      {session.isInitialized && (
        <SpotlightOverlay
          {...control.canvasProps}
          {...overlayAppearance(settings, decorations, 'Spotlight')}
          ariaLabel={formatMessage({ id: 'spotlight.a11y.name' })}
          ariaDescribedBy="spotlight-instructions"
          inputMode={settings.inputMode}
          shape={settings.shape}
          apertureSize={INITIAL_APERTURE_SIZE}
          arrowStepSize={arrowStepPixels(session.remoteState ?? null, settings.arrowStepSize, screen)}
          showSafetyEdge={needsSafetyEdge(overlayOpacity(settings))}
          hoverEnabled={false}
          maxDpr={maxDpr}
          keepInBounds
          tapGlow={false}
          showFocusIndicator={control.mode === 'active' ? control.activeInput === 'keyboard' : control.isCanvasFocused}
          focusIndicatorStyle={focusStyleFor(control)}
          animateKeyboardMovement
          keyboardInputEnabled={control.mode === 'active'}
          allowShapeToggleGestures={false}
          allowDoubleTapClose={false}
          remoteState={session.remoteState}
          onRemoteStateChange={(state) => {
            announcer.handleStateChange(state);
            session.handleRemoteStateChange(state);
          }}
          onInteractionStart={(input) => {
            announcer.handleInteractionStart();
            session.handleInteractionStart();
            control.activate(input);
          }}
          onClose={close}
          onEscape={control.leaveCanvas}
          onShapeChange={(shape) => spotlightSettingsStore.setState({ shape })}
        />
      )}
    </OverlayPage>
  );
}

function focusStyleFor({ mode, isCanvasFocused }: Pick<ReturnType<typeof useControlMode>, 'mode' | 'isCanvasFocused'>) {
  if (mode === 'active') return 'active';
  return isCanvasFocused ? 'navigation' : 'navigation-unfocused';
}
