import { useEffect } from 'react';
import { AppMessageType } from '#common';
import { useFormatter } from '#i18n/spinner';
import { dropStrayClicks, useAppCounts } from '#webcommon';
import { focusSkipLink, HEADER_HEIGHT } from '#webcommon/portal';
import { InstallIcon, usePageEvents } from '#webcommon/site';
import { SpinnerControlBar } from './controls/control-bar.tsx';
import { installKeyboardNavigation } from './keyboard/index.ts';
import { SpinnerMainLayout } from './main-layout.tsx';
import { livingLists } from './model/index.ts';
import { useSpinnerApp } from './spinner-context.ts';
import { wheelSizeUnder } from './wheel/index.ts';
import './spinner-home.css';

const sizeUnderHeader = wheelSizeUnder(HEADER_HEIGHT);

/** The Spinner as a page of the web portal. */
export function SpinnerHome() {
  const { formatMessage } = useFormatter();
  const { host, spinner } = useSpinnerApp();
  const { openWindows, isFull } = useAppCounts(host.messages, 'Spinner');
  useEffect(() => {
    document.title = formatMessage({ id: 'appTitle' });
  }, [formatMessage]);
  useEffect(() => {
    spinner.telemetry.send('openApplication', { totalLists: livingLists(spinner.store.getState()).length });
    const removers = [installKeyboardNavigation(spinner, focusSkipLink), dropStrayClicks()];
    return () => {
      for (const remove of removers) remove();
    };
  }, [spinner]);
  usePageEvents({
    onClose: () => {
      // Save the draft now: the delayed save never runs in a closed tab.
      spinner.storeWriting();
      spinner.telemetry.send(openWindows > 1 ? 'closeAdditional' : 'closeApplication');
    },
    onInstalled: () => spinner.telemetry.send('installPwa'),
  });
  // A new tab copies the current state, and should show only the wheel.
  const openNew = () => {
    spinner.closeDrawer();
    host.messages.send(AppMessageType.OpenNew);
  };
  return (
    <SpinnerMainLayout
      bar={<SpinnerControlBar isFull={isFull} openNew={openNew} />}
      wheel={{ sizeOf: sizeUnderHeader }}
    >
      <InstallIcon />
    </SpinnerMainLayout>
  );
}
