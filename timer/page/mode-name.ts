import { useEffect, useState } from 'react';
import { useFormatter } from '#i18n/timer';
import { AppMode } from '../settings/index.ts';
import { useTimerState } from '../timer-context.ts';

const modeNames = {
  [AppMode.Timer]: 'aria.appmode.timer',
  [AppMode.Stopwatch]: 'aria.appmode.stopwatch',
  [AppMode.Clock]: 'aria.appmode.clock',
} as const;

/** What a screen reader calls the page. */
export function useModeName(): string {
  const { formatMessage } = useFormatter();
  return formatMessage({ id: modeNames[useTimerState(({ appMode }) => appMode)] });
}

/** A screen reader hears a text that comes after the page, and not again when it reads the page. */
export function useSaidOnce(text: string): string {
  const [said, setSaid] = useState('');
  // biome-ignore lint/correctness/useExhaustiveDependencies: only what stands there first
  useEffect(() => {
    const timers = [setTimeout(() => setSaid(text), 1000), setTimeout(() => setSaid(''), 3000)];
    return () => timers.forEach(clearTimeout);
  }, []);
  return said;
}
