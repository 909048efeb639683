import { useEffect, useRef, useState } from 'react';
import { TavloInteractiveIcon, VisuallyHidden } from '#design';
import { useFormatter } from '#i18n/timer';
import { focusElement } from '#webcommon';
import { TimerElementIds } from '../element-id.ts';
import type { RunStatus } from '../faces/run/run.ts';
import { useTimerApp } from '../timer-context.ts';
import './play-controls.css';

interface Props {
  status: RunStatus;
  /** Name of what the buttons control, for their labels: "Digital Timer". */
  name: string;
  /** The current time in words. */
  spokenTime: () => string;
  canPlay?: boolean;
  /** What a screen reader announces after each action. */
  announcements: Record<'play' | 'pause' | 'reset', string>;
  run: { play(): void; pause(): void; reset(): void };
  /** Called after every press. */
  onPress?: () => void;
}

/** How long the announcement of a reset stays in the page. After that, a screen reader shouldn't find it. */
const RESET_SAID = 300;

/** The reset button, and one for play and pause. The latter is a single element, so that it keeps the focus. */
export function PlayControls({ status, name, spokenTime, canPlay = true, announcements, run, onPress }: Props) {
  const { formatMessage } = useFormatter();
  const { timer } = useTimerApp();
  const [isReset, setReset] = useState(false);
  // The pause button's label contains the time at which it got the focus. A changing label would be read out every
  // second.
  const [timeAtFocus, setTimeAtFocus] = useState('');
  const playButton = useRef<HTMLButtonElement>(null);
  useEffect(() => {
    if (!isReset) return;
    const timer = setTimeout(() => setReset(false), RESET_SAID);
    return () => clearTimeout(timer);
  }, [isReset]);
  const isRunning = status === 'running';
  const said = isRunning ? 'play' : status === 'paused' ? 'pause' : isReset && 'reset';
  const action = isRunning ? 'pause' : 'play';
  const label = [name, isRunning ? timeAtFocus : spokenTime(), formatMessage({ id: `timer.mode.${action}` })];

  function press(button: keyof typeof announcements): void {
    onPress?.();
    setTimeAtFocus(spokenTime());
    setReset(button === 'reset');
    // The reset button disappears, so the focus moves to the play button.
    if (button === 'reset') focusElement(playButton.current);
    run[button]();
    if (button !== 'pause') timer.closeDrawer();
  }

  return (
    <div className="play-controls">
      <span className="play-controls-side">
        {(isRunning || status === 'paused') && (
          <TavloInteractiveIcon
            id={TimerElementIds.reset}
            iconName="icon-past"
            hoverColor="white"
            label={`${name} ${formatMessage({ id: 'timer.mode.reset' })}`}
            onClick={() => press('reset')}
          />
        )}
      </span>
      <TavloInteractiveIcon
        ref={playButton}
        id={TimerElementIds[action]}
        className="play-button"
        iconName={`icon-${action}`}
        hoverColor="white"
        label={label.filter(Boolean).join(' ')}
        disabled={!isRunning && !canPlay}
        onClick={() => press(action)}
        ariaProps={{ onFocus: () => setTimeAtFocus(spokenTime()) }}
      />
      <span className="play-controls-side" />
      <VisuallyHidden aria-live="polite">{said && announcements[said]}</VisuallyHidden>
      <VisuallyHidden aria-live="polite">
        {status === 'over' && formatMessage({ id: 'timer.aira.timerCompleted' })}
      </VisuallyHidden>
    </div>
  );
}
