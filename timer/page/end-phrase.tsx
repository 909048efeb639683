import { useFormatter } from '#i18n/timer';
import { findOption } from '../settings/index.ts';
import { useTimerState } from '../timer-context.ts';

/** The chosen phrase over the whole page, in the language of the page. What comes into a place that is there is read out. */
export function EndPhrase({ isShown }: { isShown: boolean }) {
  const formatter = useFormatter();
  const phrase = findOption(
    'endPhrase',
    useTimerState(({ endPhrase }) => endPhrase),
    formatter,
  );
  return (
    <div className="end-phrase" aria-live="polite">
      {isShown && <h2>{phrase?.displayName}</h2>}
    </div>
  );
}
