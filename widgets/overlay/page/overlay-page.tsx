import { type ReactNode, useRef } from 'react';
import { VisuallyHidden } from '#design';
import { useFormatterOf } from '#i18n';
import { IconClose, IconSettings, WidgetSettingsDialog } from '#widgets/ui';
import { LaunchTooltip } from './launch-tooltip.tsx';
import { choiceColours } from './overlay-colours.ts';
import type { OverlayPageState } from './use-overlay-page.ts';
import type { SettingsTab } from './use-settings-dialog.ts';
import './overlay-page.css';

interface Props {
  /** Prefix of the message ids, class names and element ids. */
  name: 'revealer' | 'spotlight';
  state: OverlayPageState;
  /** Texts for screen readers. Each one has its own live region. */
  announcements: readonly string[];
  isTooltipOpen: boolean;
  panes: Readonly<Record<SettingsTab, ReactNode>>;
  onClose: () => void;
  /** The overlay. Missing while the page starts. */
  children: ReactNode;
}

/** Distance in CSS pixels between the settings and the bottom of the screen, where the toolbar is. */
const SETTINGS_OFFSET = 88;

/** An overlay with its toolbar, settings, first hint and announcements for screen readers. */
export function OverlayPage({ name, state, announcements, isTooltipOpen, panes, onClose, children }: Props) {
  const { locale, direction, root, settings, control } = state;
  const { formatMessage } = useFormatterOf();
  const text = (id: string) => formatMessage({ id: `${name}.${id}` });
  const settingsButton = useRef<HTMLButtonElement>(null);
  const tab = (id: SettingsTab) => ({ id, label: text(`settings.tab.${id}`), content: panes[id] });
  return (
    <main
      ref={root}
      className={`${name}-app`}
      lang={locale}
      dir={direction}
      style={choiceColours}
      // Clicking the overlay must not move the focus.
      onPointerDown={(event) => {
        if (event.target instanceof HTMLCanvasElement) event.preventDefault();
      }}
    >
      {children}
      <VisuallyHidden id={`${name}-instructions`}>{text(`a11y.${control.mode}Instructions`)}</VisuallyHidden>
      {announcements.map((announcement, index) => (
        // biome-ignore lint/suspicious/noArrayIndexKey: the regions stay; only their texts change
        <VisuallyHidden key={index} role="status" aria-live="polite" aria-atomic>
          {announcement}
        </VisuallyHidden>
      ))}
      <LaunchTooltip id={`${name}-launch-tooltip`} title={text('launch.tooltip')} open={isTooltipOpen} />
      <div className="toolbar">
        <button
          ref={settingsButton}
          type="button"
          className="toolbar-button interactive-icon-white"
          aria-label={text('control.settings')}
          onPointerDown={settings.notePress}
          onClick={(event) => {
            settings.open(event);
            control.giveKeysToControls();
          }}
        >
          <IconSettings size={20} />
        </button>
        <button
          type="button"
          className="toolbar-button interactive-icon-white"
          aria-label={text('control.close')}
          onClick={onClose}
        >
          <IconClose size={22} />
        </button>
      </div>
      {settings.openInput && (
        <WidgetSettingsDialog
          title={text('control.settings')}
          closeLabel={text('settings.close')}
          tabs={[tab('style'), tab('interaction')]}
          activeTab={settings.tab}
          onActiveTabChange={settings.setTab}
          openInput={settings.openInput}
          direction={direction}
          bottomOffset={SETTINGS_OFFSET}
          triggerRef={settingsButton}
          onClose={() => {
            settings.close();
            control.navigate();
          }}
        />
      )}
    </main>
  );
}
