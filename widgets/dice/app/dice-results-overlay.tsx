import { useEffect, useId, useRef, useState } from 'react';
import { classes } from '#design';
import { useFormatter } from '#i18n/widgets/dice';
import { useNextFrame } from '#widgets/ui/scene-page';
import type { DieResult } from '../scene/die-result.ts';

export interface DiceResultsOverlayProps {
  results: readonly DieResult[];
  visible: boolean;
}

/** Shows the total and the value of each die in ascending order. */
export function DiceResultsOverlay({ results, visible }: DiceResultsOverlayProps) {
  const { formatMessage, formatNumber } = useFormatter();
  const { isPresent, isShown } = usePresence(visible && results.length > 0);
  const panel = useRef<HTMLElement>(null);
  const statusId = useId();
  const focus = useNextFrame();

  useEffect(() => {
    if (isPresent && visible) focus.request(() => panel.current?.focus({ preventScroll: true }));
  }, [isPresent, visible, focus]);

  if (!isPresent) return null;
  const total = formatNumber(results.reduce((sum, { value }) => sum + value, 0));
  const sorted = results.toSorted((a, b) => a.value - b.value);
  const announcement = formatMessage(
    { id: 'dice.a11y.resultsLargeAnnouncement' },
    { total, values: sorted.map(({ value }) => formatNumber(value)).join(', ') },
  );
  return (
    <section
      ref={panel}
      className={classes('scene-sum results-container large', isShown && 'visible')}
      tabIndex={-1}
      aria-label={announcement}
      aria-describedby={statusId}
    >
      <div id={statusId} className="sr-only" role="status" aria-live="polite" aria-atomic="true">
        {announcement}
      </div>
      <div className="scene-sum__total total-number">{total}</div>
      {sorted.length > 1 && (
        <div className="scene-sum__boxes results-box-holder">
          {sorted.map(({ value, color }, index) => (
            <div
              // biome-ignore lint/suspicious/noArrayIndexKey: equal values can't be told apart
              key={index}
              className="scene-sum__box results-box"
              style={color ? { border: `3px solid ${color}`, opacity: 0.8 } : { opacity: 0.6 }}
            >
              {formatNumber(value)}
            </div>
          ))}
        </div>
      )}
    </section>
  );
}

const FADE_OUT = 200;

/** Keeps an element in the page while it fades in and out. */
function usePresence(isWanted: boolean) {
  const [isPresent, setPresent] = useState(false);
  const [isShown, setShown] = useState(false);
  const show = useNextFrame();
  useEffect(() => {
    if (isWanted) {
      setPresent(true);
      show.request(() => setShown(true), 2);
      return show.cancel;
    }
    setShown(false);
    const timer = setTimeout(() => setPresent(false), FADE_OUT);
    return () => clearTimeout(timer);
  }, [isWanted, show]);
  return { isPresent, isShown: isShown && isWanted };
}
