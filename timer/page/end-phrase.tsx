import { useFormatter } from '#i18n/timer';
import { findOption } from '../settings/index.ts';
import { useTimerState } from '../timer-context.ts';

/** The chosen phrase over the whole page, in the language of the page. */
export function EndPhrase() {
  const formatter = useFormatter();
  const phrase = findOption(
    'endPhrase',
    useTimerState(({ endPhrase }) => endPhrase),
    formatter,
  );
  return (
    <div className="end-phrase">
      <h2>{phrase?.displayName}</h2>
    </div>
  );
}
