import { useFormatter } from '#i18n/timer';
import { SettingsTabs } from '#webcommon';
import { TimerElementIds } from '../element-id.ts';
import { AppMode } from '../settings/index.ts';
import { DrawerTab } from '../store/index.ts';
import { useTimerApp, useTimerState } from '../timer-context.ts';
import { ClockSection } from './clock-section.tsx';
import { ModeTabs } from './mode-tabs.tsx';
import { StopwatchSection } from './stopwatch-section.tsx';
import { StylesTab } from './styles-tab.tsx';
import { TimerSection } from './timer-section.tsx';
import './drawer.css';

const sections = {
  [AppMode.Timer]: TimerSection,
  [AppMode.Stopwatch]: StopwatchSection,
  [AppMode.Clock]: ClockSection,
};

const tabs = [DrawerTab.SETTINGS, DrawerTab.STYLES];

/** Settings and colours for the current mode. Every change applies immediately. */
export function SettingsDrawer() {
  const { formatMessage } = useFormatter();
  const { timer } = useTimerApp();
  const appMode = useTimerState((state) => state.appMode);
  const selectedTab = useTimerState((state) => state.selectedTab);
  const name = formatMessage({ id: 'settings.settings' });
  return (
    <aside id={TimerElementIds.drawer} className="edit-drawer" aria-label={name}>
      <div className="drawer-screen">
        <ModeTabs />
        <SettingsTabs
          name={name}
          tabs={[
            { id: 'settings-tab', label: name, Content: sections[appMode] },
            { id: 'styles-tab', label: formatMessage({ id: 'settings.styles' }), Content: StylesTab },
          ]}
          shown={tabs.indexOf(selectedTab)}
          onShow={(position) => timer.selectTab(tabs[position]!)}
        />
      </div>
    </aside>
  );
}
