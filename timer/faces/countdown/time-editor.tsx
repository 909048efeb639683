import { Fragment, type KeyboardEvent } from 'react';
import { useFormatter } from '#i18n/timer';
import { TimerElementIds } from '../../element-id.ts';
import { fromSeconds, HOUR, spokenTimerField } from '../../time/index.ts';
import { useTimerApp } from '../../timer-context.ts';
import { ArrowGlyph, ColonGlyph, SEPARATOR, TWO_DIGITS, TwoDigits } from '../glyphs/index.ts';
import type { CountdownProps } from './countdown-controls.tsx';
import type { Typed } from './digital-timer.tsx';
import { stepped, type TimeField, timeFields, withTyped } from './edit-time.ts';
import { HoldButton } from './hold-button.tsx';
import { TypedTime } from './typed-time.tsx';
import './time-editor.css';

/** The controls of each field, from above. */
const columns = {
  hours: [TimerElementIds.hoursUp, TimerElementIds.hoursDigits, TimerElementIds.hoursDown],
  minutes: [TimerElementIds.minutesUp, TimerElementIds.minutesDigits, TimerElementIds.minutesDown],
  seconds: [TimerElementIds.secondsUp, TimerElementIds.secondsDigits, TimerElementIds.secondsDown],
} as const satisfies Record<TimeField, readonly string[]>;

const arrowNames = {
  hours: ['timer.aira.arrow.increaseHours', 'timer.aira.arrow.decreaseHours'],
  minutes: ['timer.aira.arrow.increaseMinutes', 'timer.aira.arrow.decreaseMinutes'],
  seconds: ['timer.aira.arrow.increaseSeconds', 'timer.aira.arrow.decreaseSeconds'],
} as const;

interface Props extends CountdownProps {
  typed: Typed | undefined;
  onType: (typed: Typed | undefined) => void;
}

/** Hours, minutes and seconds. While nothing runs they are set with arrows, held or pressed, or by typing. */
export function TimeEditor({ run, countdown, typed, onType }: Props) {
  const formatter = useFormatter();
  const { timer } = useTimerApp();
  const isIdle = countdown.status === 'idle';
  const time = fromSeconds(countdown.left);
  const shown = isIdle || countdown.setTime >= HOUR ? timeFields : timeFields.slice(1);
  const units = shown.length * TWO_DIGITS + (shown.length - 1) * (SEPARATOR + 0.3);

  function closeTyped(field: TimeField, text: string): void {
    onType(undefined);
    run.edit((before) => withTyped(before, field, text));
    run.keep();
  }

  const arrow = (field: TimeField, isUp: boolean) => (
    <HoldButton
      id={columns[field][isUp ? 0 : 2]}
      className="time-arrow"
      label={formatter.formatMessage({ id: arrowNames[field][isUp ? 0 : 1] })}
      onStep={() => run.edit((before) => stepped(before, field, isUp ? 1 : -1))}
      onRelease={() => run.keep()}
    >
      <ArrowGlyph isUp={isUp} />
    </HoldButton>
  );

  return (
    <div className="time-editor" style={{ '--units': units }}>
      {shown.map((field, position) => (
        <Fragment key={field}>
          {position > 0 && (
            <span className="time-colon">
              <ColonGlyph />
            </span>
          )}
          {/* biome-ignore lint/a11y/noStaticElementInteractions: the keys move between the controls inside */}
          <div className="time-column" onKeyDown={(event) => moveFocus(event, field)}>
            {isIdle && arrow(field, true)}
            {typed?.field === field ? (
              <TypedTime
                id={columns[field][1]}
                label={formatter.formatMessage({ id: `aria.timerInput.${field}` })}
                text={typed.text}
                before={time[field]}
                onType={(text) => onType({ field, text })}
                onDone={(text) => closeTyped(field, text)}
              />
            ) : (
              <button
                id={columns[field][1]}
                type="button"
                className="time-digits"
                aria-label={spokenTimerField(field, time[field], formatter)}
                disabled={!isIdle}
                onClick={() => {
                  timer.closeDrawer();
                  onType({ field, text: '' });
                }}
              >
                <TwoDigits value={time[field]} />
              </button>
            )}
            {isIdle && arrow(field, false)}
          </div>
        </Fragment>
      ))}
    </div>
  );
}

const ways: Readonly<Record<string, readonly [right: number, down: number]>> = {
  ArrowUp: [0, -1],
  ArrowDown: [0, 1],
  ArrowLeft: [-1, 0],
  ArrowRight: [1, 0],
};

/** From control to control. A key that leads out is left to the page. */
function moveFocus(event: KeyboardEvent, field: TimeField): void {
  const way = ways[event.key];
  if (!way) return;
  const row = columns[field].indexOf((event.target as Element).id as never);
  const column = columns[timeFields[timeFields.indexOf(field) + way[0]]!];
  const target = document.getElementById(column?.[row + way[1]] ?? '');
  if (!target) return;
  event.preventDefault();
  event.stopPropagation();
  target.focus();
}
