import { useEffect } from 'react';
import { useStore } from 'zustand';
import { useFormatter } from '#i18n/timer';
import { controlsIn, type DesktopStart, dropStrayClicks, ensureFocusSentinel } from '#webcommon';
import { firstControls, installKeyboardNavigation } from './keyboard/index.ts';
import { TimerMainPage, useModeName } from './page/index.ts';
import type { TimerSettings } from './settings/index.ts';
import { useTimerApp } from './timer-context.ts';

/** The Timer in a window of the desktop suite. */
export function DesktopInit({ start }: { start: DesktopStart<TimerSettings> }) {
  const { formatMessage } = useFormatter();
  const { timer } = useTimerApp();
  const isFull = useStore(start.state, ({ openWindows, maxWindows }) => openWindows >= maxWindows);
  const name = useModeName();
  useEffect(() => {
    document.title = formatMessage({ id: 'aria.appmode.timer' });
  }, [formatMessage]);
  useEffect(() => {
    timer.telemetry.send('openApplication');
    const removers = [
      installKeyboardNavigation(timer),
      dropStrayClicks(),
      ensureFocusSentinel(() => controlsIn(firstControls).length > 0),
    ];
    return () => {
      for (const remove of removers) remove();
    };
  }, [timer]);
  return <TimerMainPage name={name} isFull={isFull} />;
}
