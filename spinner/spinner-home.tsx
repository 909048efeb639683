import { useEffect } from 'react';
import { useFormatter } from '#i18n/spinner';
import { dropStrayClicks, useAppCounts } from '#webcommon';
import { SpinnerMainLayout } from './main-layout.tsx';
import { livingLists } from './model/index.ts';
import { useSpinnerApp } from './spinner-context.ts';

/** The Spinner as a page of the web portal. */
export function SpinnerHome() {
  const { formatMessage } = useFormatter();
  const { host, spinner } = useSpinnerApp();
  const { isFull } = useAppCounts(host.messages, 'Spinner');
  useEffect(() => {
    document.title = formatMessage({ id: 'appTitle' });
  }, [formatMessage]);
  useEffect(() => {
    spinner.telemetry.send('openApplication', { totalLists: livingLists(spinner.store.getState()).length });
    return dropStrayClicks();
  }, [spinner]);
  useEffect(() => {
    const stop = new AbortController();
    // What is being written goes into this browser's storage at once, which a closed tab can't do any more.
    window.addEventListener('pagehide', () => spinner.storeWriting(), stop);
    return () => stop.abort();
  }, [spinner]);
  return <SpinnerMainLayout isFull={isFull} />;
}
