import { TavloInteractiveIcon } from '#design';
import { useFormatter } from '#i18n/timer';
import { AppMode } from '../settings/index.ts';
import { useTimerApp, useTimerState } from '../timer-context.ts';
import { closeSettingsDrawer } from './close-drawer.ts';

const modes = [
  {
    mode: AppMode.Timer,
    label: 'editTimerModeMenu.aria.timerTab',
    icon: (
      <>
        <circle cx={14} cy={14} r={11} />
        <path className="mode-icon-solid" d="M14 14V6.5A7.5 7.5 0 0 1 20.5 17.75z" />
      </>
    ),
  },
  {
    mode: AppMode.Stopwatch,
    label: 'editTimerModeMenu.aria.stopwatchTab',
    icon: (
      <>
        <circle cx={14} cy={16} r={9.5} />
        <path d="M11 2.5h6M14 2.5v4M21.5 6.5l2 2M14 16V10.5" />
      </>
    ),
  },
  {
    mode: AppMode.Clock,
    label: 'editTimerModeMenu.aria.clockTab',
    icon: (
      <>
        <circle cx={14} cy={14} r={11} />
        <path d="M14 7.5V14l4.5 3" />
      </>
    ),
  },
] as const;

/** Tabs for timer, stopwatch and clock, and the button that closes the drawer. */
export function ModeTabs() {
  const { formatMessage } = useFormatter();
  const { timer } = useTimerApp();
  const appMode = useTimerState((state) => state.appMode);

  function selectMode(mode: AppMode): void {
    if (mode !== appMode) timer.applySettingChange({ appMode: mode });
  }

  return (
    <div className="mode-row">
      <div role="tablist" className="mode-tabs">
        {modes.map(({ mode, label, icon }) => (
          <button
            key={mode}
            id={mode}
            type="button"
            role="tab"
            className="mode-tab"
            aria-selected={mode === appMode}
            aria-label={formatMessage({ id: label })}
            title={formatMessage({ id: label })}
            onClick={() => selectMode(mode)}
          >
            <svg viewBox="0 0 28 28" aria-hidden="true">
              {icon}
            </svg>
          </button>
        ))}
      </div>
      <TavloInteractiveIcon
        id="close-edit-mode"
        className="closeButtonSetting"
        iconName="icon-close"
        iconColor="text"
        label={formatMessage({ id: 'editTimerModeMenu.aria.closeButton' })}
        onClick={() => closeSettingsDrawer(timer)}
      />
    </div>
  );
}
