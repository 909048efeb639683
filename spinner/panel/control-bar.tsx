/*
 * Connects the general bar of a panel window with the Spinner: it supplies the translated labels,
 * the list menu as the first element and the actions behind the buttons. The lists come from the
 * Spinner state, the window and its actions from the panel's context.
 */
import { useFormatter } from '#i18n/spinner';
import { PanelBar } from '#webcommon/host/panel';
import { SpinnerListMenu } from '../controls/list-menu.tsx';
import { livingLists } from '../model/index.ts';
import { useSpinnerState } from '../spinner-context.ts';
import { usePanelSpinner } from './panel-spinner.ts';
import './panel.css';

/** The bar below the wheel in a floating window of the panel. */
export function SpinnerPanelControlBar() {
  const { formatMessage } = useFormatter();
  const { panel, spinner, assistant } = usePanelSpinner();
  // `every` is true for an empty array, so this holds if there are no living lists.
  const isEmpty = useSpinnerState((state) => livingLists(state).every(({ list_name }) => list_name === ''));
  // Settings and leaving the editor act on the drawer, minimizing on the assistant. Without an
  // assistant, minimizing does nothing.
  return (
    <PanelBar
      panel={panel}
      ids={{ settings: 'controlbar-editSettings', minimize: 'spinner-minimize' }}
      labels={{
        add: formatMessage({ id: 'aria.button.addSpinnerTab' }),
        settings: formatMessage({ id: 'editScreen.settings' }),
        account: formatMessage({ id: 'controlbar.account.button' }),
        signOut: formatMessage({ id: 'controlbar.signOut.button' }),
        size: formatMessage({ id: 'visibilityMenu.size' }),
        full: formatMessage({ id: 'visibilityMenu.fullScreen' }),
        large: formatMessage({ id: 'visibilityMenu.large' }),
        medium: formatMessage({ id: 'visibilityMenu.medium' }),
        small: formatMessage({ id: 'visibilityMenu.small' }),
        minimize: formatMessage({ id: 'visibilityMenu.minimize' }),
      }}
      isEmpty={isEmpty}
      first={<SpinnerListMenu />}
      onSettings={() => spinner.openSettings()}
      onLeaveEditor={() => spinner.closeDrawer()}
      onMinimize={() => assistant?.update({ minimized: true })}
    />
  );
}
