import Tab from '@mui/material/Tab';
import Tabs from '@mui/material/Tabs';
import { type ComponentType, useEffect, useState } from 'react';
import { TavloCard, TavloInteractiveIcon, TavloTypography } from '#design';
import { useFormatter } from '#i18n/spinner';
import { focusElement } from '#webcommon';
import { ElementId } from '../element-id.ts';
import { useSpinnerApp } from '../spinner-context.ts';
import { EditSettings } from './edit-settings.tsx';
import { EditStyles } from './edit-styles.tsx';

const tabs = [
  { label: 'editScreen.settings', Content: EditSettings },
  { label: 'editScreen.styles', Content: EditStyles },
] as const satisfies { label: string; Content: ComponentType }[];

/** The settings and the colours of the list on the wheel. Every change counts at once. */
export function EditScreen() {
  const { formatMessage } = useFormatter();
  const { spinner } = useSpinnerApp();
  const [shown, setShown] = useState(0);
  const { Content } = tabs[shown]!;
  useEffect(() => {
    const isByKeyboard = document.activeElement?.matches(':focus-visible');
    if (isByKeyboard) focusElement(document.getElementById(ElementId.closeEditMode));
  }, []);
  return (
    <div id={ElementId.editSettingsScreen} data-testid={ElementId.editSettingsScreen} className="drawer-screen">
      <header className="drawer-header">
        <TavloTypography variant="headerE" componentType="h2">
          {formatMessage({ id: 'editScreen.customize' })}
        </TavloTypography>
        <TavloInteractiveIcon
          id={ElementId.closeEditMode}
          dataTestId={ElementId.closeEditMode}
          className="closeButtonSetting"
          iconName="icon-close"
          iconColor="text"
          onClick={(event) => {
            spinner.closeDrawer();
            if (event.detail === 0) focusElement(document.getElementById(ElementId.settingsDrawerIcon));
          }}
        />
      </header>
      <TavloCard className="drawer-card" readonly withTabs contentPadding={[0, 24, 24, 24]}>
        <Tabs
          value={shown}
          onChange={(_, tab) => setShown(tab)}
          aria-label={formatMessage({ id: 'editScreen.customize' })}
        >
          {tabs.map(({ label }, index) => (
            <Tab
              key={label}
              id={`simple-tab-${index}`}
              aria-controls={`simple-tabpanel-${index}`}
              tabIndex={0}
              disableRipple
              label={formatMessage({ id: label })}
            />
          ))}
        </Tabs>
        <div id={`simple-tabpanel-${shown}`} role="tabpanel" aria-labelledby={`simple-tab-${shown}`}>
          <Content />
        </div>
      </TavloCard>
    </div>
  );
}
