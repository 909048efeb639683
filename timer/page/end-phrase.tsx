import { useFormatter } from '#i18n/timer';
import { findOption } from '../settings/index.ts';
import { useTimerState } from '../timer-context.ts';

/**
 * The end phrase, over the whole page and in its language. Screen readers announce it, because the element exists
 * before its text.
 */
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
