import { useEffect, useState } from 'react';
import { useStore } from 'zustand';
import { VisuallyHidden } from '#design';
import { useFormatter } from '#i18n/timer';
import { controlsIn, type DesktopStart, dropStrayClicks, ensureFocusSentinel } from '#webcommon';
import { firstControls, installKeyboardNavigation } from './keyboard/index.ts';
import { TimerMainPage } from './page/index.ts';
import { AppMode, type TimerSettings } from './settings/index.ts';
import { useTimerApp, useTimerState } from './timer-context.ts';

const modeNames = {
  [AppMode.Timer]: 'aria.appmode.timer',
  [AppMode.Stopwatch]: 'aria.appmode.stopwatch',
  [AppMode.Clock]: 'aria.appmode.clock',
} as const;

/** The Timer in a window of the desktop suite. */
export function DesktopInit({ start }: { start: DesktopStart<TimerSettings> }) {
  const { formatMessage } = useFormatter();
  const { timer } = useTimerApp();
  const isFull = useStore(start.state, ({ openWindows, maxWindows }) => openWindows >= maxWindows);
  const name = formatMessage({ id: modeNames[useTimerState(({ appMode }) => appMode)] });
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
  return (
    <>
      <VisuallyHidden role="status">{useSaidOnce(name)}</VisuallyHidden>
      <TimerMainPage name={name} isFull={isFull} />
    </>
  );
}

/** A screen reader hears a text that comes after the page, and not again when it reads the page. */
function useSaidOnce(text: string): string {
  const [said, setSaid] = useState('');
  // biome-ignore lint/correctness/useExhaustiveDependencies: only what stands there first
  useEffect(() => {
    const timers = [setTimeout(() => setSaid(text), 1000), setTimeout(() => setSaid(''), 3000)];
    return () => timers.forEach(clearTimeout);
  }, []);
  return said;
}
