import { useEffect, useState } from 'react';
import { useFormatter } from '#i18n/timer';
import { AppMode } from '../settings/index.ts';
import { useTimerState } from '../timer-context.ts';

const modeNames = {
  [AppMode.Timer]: 'aria.appmode.timer',
  [AppMode.Stopwatch]: 'aria.appmode.stopwatch',
  [AppMode.Clock]: 'aria.appmode.clock',
} as const;

/** The page's name for screen readers. */
export function useModeName(): string {
  const { formatMessage } = useFormatter();
  return formatMessage({ id: modeNames[useTimerState(({ appMode }) => appMode)] });
}

/**
 * Returns the text only for a short time after the page has opened. A screen reader announces it once, but doesn't find
 * it later.
 */
export function useSaidOnce(text: string): string {
  const [said, setSaid] = useState('');
  // biome-ignore lint/correctness/useExhaustiveDependencies: later changes aren't announced
  useEffect(() => {
    const timers = [setTimeout(() => setSaid(text), 1000), setTimeout(() => setSaid(''), 3000)];
    return () => timers.forEach(clearTimeout);
  }, []);
  return said;
}
