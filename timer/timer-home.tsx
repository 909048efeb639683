import { useEffect } from 'react';
import { useFormatter } from '#i18n/timer';
import { dropStrayClicks, useAppCounts } from '#webcommon';
import { focusSkipLink } from '#webcommon/portal';
import { InstallIcon, usePageEvents } from '#webcommon/site';
import { installKeyboardNavigation } from './keyboard/index.ts';
import { TimerMainPage, useModeName } from './page/index.ts';
import { useTimerApp } from './timer-context.ts';

/** The Timer as a page of the web portal. */
export function TimerHome() {
  const { formatMessage } = useFormatter();
  const { timer, host } = useTimerApp();
  const { openWindows, isFull } = useAppCounts(host.messages, 'Timer');
  const name = useModeName();
  useEffect(() => {
    document.title = formatMessage({ id: 'aria.appmode.timer' });
  }, [formatMessage]);
  useEffect(() => {
    timer.telemetry.send('openApplication');
    const removers = [installKeyboardNavigation(timer, focusSkipLink), dropStrayClicks()];
    return () => {
      for (const remove of removers) remove();
    };
  }, [timer]);
  usePageEvents({
    onClose: () => timer.telemetry.send(openWindows > 1 ? 'closeAdditional' : 'closeApplication'),
    onInstalled: () => timer.telemetry.send('installPwa'),
  });
  return (
    <TimerMainPage name={name} isFull={isFull}>
      <InstallIcon label={formatMessage({ id: 'pwaButton.install' })} />
    </TimerMainPage>
  );
}
