import { useEffect } from 'react';
import { useFormatter } from '#i18n/timer';
import { findOption } from '../settings/index.ts';
import { useTimerApp, useTimerState } from '../timer-context.ts';

/** The chosen phrase over the whole page, in the language of the page. A click anywhere takes it away. */
export function EndPhrase() {
  const formatter = useFormatter();
  const { timer } = useTimerApp();
  const phrase = findOption(
    'endPhrase',
    useTimerState(({ endPhrase }) => endPhrase),
    formatter,
  );
  useEffect(() => {
    const start = performance.now();
    const stop = new AbortController();
    // The click that chose the phrase is still on its way through the page.
    document.addEventListener('click', ({ timeStamp }) => timeStamp > start && timer.hideEndPhrase(), stop);
    return () => stop.abort();
  }, [timer]);
  return (
    <div className="end-phrase">
      <h2>{phrase?.displayName}</h2>
    </div>
  );
}
