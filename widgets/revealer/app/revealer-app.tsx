/*
 * Renders the page of the cover and connects its parts. Settings come from the synced store, are
 * sanitised and go to both the panes and the cover; a change in a pane goes back through `change`.
 * Input on the cover hides the tooltip and activates the controls. States that the cover reports
 * pass through `useRevealerSession`, which holds back those from before the first full cover and
 * gives the others to the announcer and the session store. `SharedRevealer` hands the stored state
 * back to the cover.
 */
import { useCallback, useState } from 'react';
import { useFormatter } from '#i18n/widgets/revealer';
import {
  availableDecorations,
  type ControlMode,
  type FocusIndicatorProfile,
  type InteractionInput,
  needsSafetyEdge,
  OverlayInteractionPane,
  OverlayPage,
  OverlayStylePane,
  overlayOpacity,
  useAnnouncer,
  useOverlayPage,
} from '#widgets/overlay';
import { useWidgetInitialization } from '#widgets/ui';
import { RevealerOverlay, type RevealerOverlayProps } from '../cover/revealer-overlay.tsx';
import type { RevealerRemoteState } from '../cover/revealer-remote-state.ts';
import { coverAppearance, type RevealerSettings, sanitizeRevealerSettings } from '../settings/revealer-settings.ts';
import { stateAnnouncementText } from './announcement.ts';
import { revealerSdk, revealerSettingsStore, revealerWindow } from './sdk.ts';
import { useRemoteState, useRevealerSession } from './use-revealer-session.ts';

/**
 * Checked once when the module loads, because each check draws emoji on a canvas and reads the
 * pixels back.
 */
const decorations = availableDecorations();

/** The Revealer's page: a cover over the whole screen, with its controls. */
export function RevealerApp() {
  const { isWidgetInitialized } = useWidgetInitialization(revealerSdk);
  const formatter = useFormatter();
  const { formatMessage } = formatter;
  const settings = sanitizeRevealerSettings(revealerSettingsStore.useStore());
  // Nothing sets this to true again, so the tooltip is gone after the first interaction, and
  // `ariaDescribedBy` no longer names it.
  const [isTooltipShown, setTooltipShown] = useState(true);
  const [settingsAnnouncement, setSettingsAnnouncement] = useState('');

  // The callback keeps its identity until the formatter changes.
  const announcer = useAnnouncer(
    useCallback((state: RevealerRemoteState) => stateAnnouncementText(state, formatter), [formatter]),
    {
      active: formatMessage({ id: 'revealer.a11y.activeInstructions' }),
      navigation: formatMessage({ id: 'revealer.a11y.navigationInstructions' }),
    },
  );
  const page = useOverlayPage({ announcer, keepsTab: true });
  const { control, direction } = page;
  // The first accepted report must be fully covered. Before it, a state with less cover isn't
  // announced or stored, but raises `resetKey`, which the cover gets as `resetRequestKey`.
  const session = useRevealerSession(announcer.handleStateChange);

  // Merges the patch with the store's state, not with the rendered `settings`, so that two changes
  // before the next render don't undo each other. The whole record is sanitised before it is
  // stored.
  const change = (patch: Partial<RevealerSettings>) =>
    revealerSettingsStore.setState(sanitizeRevealerSettings({ ...revealerSettingsStore.getState(), ...patch }));
  const pane = { name: 'revealer', settings, direction, onChange: change } as const;

  return (
    <OverlayPage
      name="revealer"
      state={page}
      announcements={[announcer.announcement, settingsAnnouncement]}
      isTooltipOpen={isTooltipShown}
      onClose={() => revealerWindow.requestClose()}
      panes={{
        style: (
          <OverlayStylePane
            {...pane}
            fillMessage="revealer.settings.fill"
            decorations={decorations}
            onDecorationChange={(decoration, label) => {
              change({ decoration });
              setSettingsAnnouncement(
                decoration === null
                  ? formatMessage({ id: 'revealer.settings.decoration.announcement.removed' })
                  : formatMessage({ id: 'revealer.settings.decoration.announcement.selected' }, { label }),
              );
            }}
          />
        ),
        interaction: <OverlayInteractionPane {...pane} />,
      }}
    >
      {isWidgetInitialized && (
        <SharedRevealer
          isSynced={session.isSynced}
          {...control.canvasProps}
          {...coverAppearance(settings, decorations)}
          ariaLabel={formatMessage({ id: 'revealer.a11y.name' })}
          ariaDescribedBy={`revealer-instructions${isTooltipShown ? ' revealer-launch-tooltip' : ''}`}
          inputMode={settings.inputMode}
          arrowStepSize={settings.arrowStepSize}
          handleIndicator="none"
          tapGlow={false}
          keyboardInputEnabled={control.mode === 'active'}
          focusIndicatorProfile={focusIndicatorProfileFor({ ...control, opacity: overlayOpacity(settings) })}
          resetRequestKey={session.resetKey}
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

/** A separate component, so that movements of the cover redraw only this part of the page. */
function SharedRevealer({ isSynced, ...overlay }: RevealerOverlayProps & { isSynced: boolean }) {
  // Gives null until this window has reported, so that the cover doesn't take over the position of
  // an earlier window.
  return <RevealerOverlay {...overlay} remoteState={useRemoteState(isSynced)} />;
}

/** The frame that shows the keyboard focus. It is always shown if the cover is nearly transparent. */
export function focusIndicatorProfileFor(control: {
  mode: ControlMode;
  activeInput: InteractionInput;
  isCanvasFocused: boolean;
  opacity: number;
}): FocusIndicatorProfile | null {
  const needsFrame = needsSafetyEdge(control.opacity);
  // The active mode is decided first, whether or not the canvas has the focus. With a cover that
  // needs no safety edge, a mouse user gets no frame, but a keyboard user does.
  if (control.mode === 'active') return needsFrame || control.activeInput === 'keyboard' ? 'active' : null;
  if (control.isCanvasFocused) return 'navigation';
  return needsFrame ? 'navigation-unfocused' : null;
}
