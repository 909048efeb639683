/*
 * Shows a row of tabs in a card and, below it, the content of the tab at position `shown`. The
 * parent owns the selection: a click only calls `onShow`, and the panel changes once the parent
 * passes the new position.
 */
import Tab from '@mui/material/Tab';
import Tabs from '@mui/material/Tabs';
import type { ComponentType } from 'react';
import { TavloCard } from '#design';
import './settings.css';

interface SettingsTab {
  id: string;
  label: string;
  /**
   * Rendered without props. Switching to a tab with another component unmounts it, which discards
   * its local state.
   */
  Content: ComponentType;
}

interface Props {
  /** Label of the tab list for screen readers. */
  name: string;
  tabs: readonly SettingsTab[];
  shown: number;
  onShow: (position: number) => void;
}

/** The settings of an app in several tabs. Only the selected one is rendered. */
export function SettingsTabs({ name, tabs, shown, onShow }: Props) {
  // `shown` counts from 0 and must be a position in `tabs`, otherwise this destructuring throws.
  const { id: shownId, Content } = tabs[shown]!;
  return (
    <TavloCard className="drawer-card" readonly withTabs contentPadding={[0, 24, 24, 24]}>
      <Tabs value={shown} onChange={(_, position) => onShow(position)} aria-label={name}>
        {tabs.map(({ id, label }, position) => (
          <Tab
            key={id}
            id={id}
            aria-controls={`simple-tabpanel-${position}`}
            tabIndex={0}
            disableRipple
            label={label}
          />
        ))}
      </Tabs>
      <div id={`simple-tabpanel-${shown}`} role="tabpanel" aria-labelledby={shownId}>
        <Content />
      </div>
    </TavloCard>
  );
}
