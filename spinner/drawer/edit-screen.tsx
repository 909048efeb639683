import { type ComponentType, useEffect, useState } from 'react';
import { TavloInteractiveIcon, TavloTypography } from '#design';
import { useFormatter } from '#i18n/spinner';
import { focusElement, SettingsTabs } from '#webcommon';
import { ElementId } from '../element-id.ts';
import { useSpinnerApp } from '../spinner-context.ts';
import { EditSettings } from './edit-settings.tsx';
import { EditStyles } from './edit-styles.tsx';

const tabs = [
  { id: 'simple-tab-0', label: 'editScreen.settings', Content: EditSettings },
  { id: 'simple-tab-1', label: 'editScreen.styles', Content: EditStyles },
] as const satisfies { id: string; label: string; Content: ComponentType }[];

/** Settings and colours of the current list. Every change applies immediately. */
export function EditScreen() {
  const { formatMessage } = useFormatter();
  const { spinner } = useSpinnerApp();
  const [shown, setShown] = useState(0);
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
      <SettingsTabs
        name={formatMessage({ id: 'editScreen.customize' })}
        tabs={tabs.map(({ label, ...tab }) => ({ ...tab, label: formatMessage({ id: label }) }))}
        shown={shown}
        onShow={setShown}
      />
    </div>
  );
}
