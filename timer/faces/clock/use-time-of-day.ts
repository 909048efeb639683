import { useEffect, useState } from 'react';
import type { Remover } from '#common';
import { useTimerApp, useTimerState } from '../../timer-context.ts';
import { timeOfDay } from './time-of-day.ts';

/** The time in the selected zone, updated every second. */
export function useTimeOfDay() {
  const { host } = useTimerApp();
  const zone = useTimerState(({ timeZone }) => timeZone.zone);
  const [now, setNow] = useState(Date.now);
  useEffect(() => {
    let stop: Remover;
    const wait = () => {
      stop = host.ticks.every(1000 - (Date.now() % 1000), () => {
        stop();
        setNow(Date.now());
        wait();
      });
    };
    wait();
    return () => stop();
  }, [host]);
  return timeOfDay(now, zone);
}
