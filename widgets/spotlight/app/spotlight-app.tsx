import { useCallback } from 'react';
import { useFormatter } from '#i18n/widgets/spotlight';
import {
  availableDecorations,
  type FocusIndicatorProfile,
  needsSafetyEdge,
  OverlayInteractionPane,
  OverlayPage,
  type OverlayPageState,
  OverlayStylePane,
  overlayAppearance,
  overlayOpacity,
  useAnnouncer,
  useOverlayPage,
  useSettingsArea,
} from '#widgets/overlay';
import { useWidgetInitialization } from '#widgets/ui';
import { SpotlightOverlay, type SpotlightOverlayProps } from '../aperture/spotlight-overlay.tsx';
import type { SpotlightRemoteState } from '../aperture/spotlight-remote-state.ts';
import {
  arrowStepPixels,
  INITIAL_APERTURE_SIZE,
  type SpotlightSettings,
  sanitizeSpotlightSettings,
} from '../settings/spotlight-settings.ts';
import { spotlightAnnouncementText } from './announcement.ts';
import { spotlightSdk, spotlightSettingsStore, spotlightWindow } from './sdk.ts';
import { SpotlightShapeSettings } from './shape-settings.tsx';
import { useRemoteState, useSpotlightSession } from './use-spotlight-session.ts';

const decorations = availableDecorations();
/** Most panels are too slow for a higher resolution on the whole screen. */
const maxDpr = /android/i.test(navigator.userAgent) ? 1 : 2;

/** The Spotlight's page: a darkened screen with one bright spot, and its controls. */
export function SpotlightApp() {
  const { isWidgetInitialized } = useWidgetInitialization(spotlightSdk);
  const formatter = useFormatter();
  const { formatMessage } = formatter;
  const settings = sanitizeSpotlightSettings(spotlightSettingsStore.useStore());
  const session = useSpotlightSession(isWidgetInitialized, settings.shape);

  const announcer = useAnnouncer(
    useCallback((state: SpotlightRemoteState) => spotlightAnnouncementText(state, formatter), [formatter]),
    {
      active: formatMessage({ id: 'spotlight.a11y.activeInstructions' }),
      navigation: formatMessage({ id: 'spotlight.a11y.navigationInstructions' }),
    },
  );
  const page = useOverlayPage({ announcer, keepsTab: false, onUse: session.handleInteractionStart });
  const { control, direction } = page;
  const coveredArea = useSettingsArea(page.settings.openInput !== null);

  const change = (patch: Partial<SpotlightSettings>) =>
    spotlightSettingsStore.setState(sanitizeSpotlightSettings({ ...spotlightSettingsStore.getState(), ...patch }));
  const pane = { name: 'spotlight', settings, direction, onChange: change } as const;
  const close = () => spotlightWindow.requestClose();

  return (
    <OverlayPage
      name="spotlight"
      state={page}
      announcements={[announcer.announcement]}
      isTooltipOpen={!session.hasInteracted}
      onClose={close}
      panes={{
        style: (
          <OverlayStylePane
            {...pane}
            fillMessage="spotlight.settings.style"
            decorations={decorations}
            onDecorationChange={(decoration) => change({ decoration })}
          >
            {(focusOnOpacity) => <SpotlightShapeSettings {...pane} onNavigateUp={focusOnOpacity} />}
          </OverlayStylePane>
        ),
        interaction: <OverlayInteractionPane {...pane} />,
      }}
    >
      {session.centred && (
        <SharedSpotlight
          centred={session.centred}
          hasInteracted={session.hasInteracted}
          arrowStepPercent={settings.arrowStepSize}
          {...control.canvasProps}
          {...overlayAppearance(settings, decorations, 'Spotlight')}
          ariaLabel={formatMessage({ id: 'spotlight.a11y.name' })}
          ariaDescribedBy="spotlight-instructions"
          inputMode={settings.inputMode}
          shape={settings.shape}
          apertureSize={INITIAL_APERTURE_SIZE}
          showSafetyEdge={needsSafetyEdge(overlayOpacity(settings))}
          hoverEnabled={false}
          maxDpr={maxDpr}
          keepInBounds
          coveredArea={coveredArea}
          tapGlow={false}
          showFocusIndicator={control.mode === 'active' ? control.activeInput === 'keyboard' : control.isCanvasFocused}
          focusIndicatorStyle={focusStyleFor(control)}
          animateKeyboardMovement
          keyboardInputEnabled={control.mode === 'active'}
          allowShapeToggleGestures={false}
          allowDoubleTapClose={false}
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
          onShapeChange={(shape) => change({ shape })}
        />
      )}
    </OverlayPage>
  );
}

interface SharedSpotlightProps extends Omit<SpotlightOverlayProps, 'remoteState' | 'arrowStepSize'> {
  centred: SpotlightRemoteState;
  hasInteracted: boolean;
  arrowStepPercent: number;
}

/** A separate component, so that movements of the spot redraw only this part of the page. */
function SharedSpotlight({ centred, hasInteracted, arrowStepPercent, ...overlay }: SharedSpotlightProps) {
  const remoteState = useRemoteState(centred, hasInteracted);
  const screen = { width: window.innerWidth, height: window.innerHeight };
  return (
    <SpotlightOverlay
      {...overlay}
      remoteState={remoteState}
      arrowStepSize={arrowStepPixels(remoteState, arrowStepPercent, screen)}
    />
  );
}

function focusStyleFor({ mode, isCanvasFocused }: OverlayPageState['control']): FocusIndicatorProfile {
  if (mode === 'active') return 'active';
  return isCanvasFocused ? 'navigation' : 'navigation-unfocused';
}
