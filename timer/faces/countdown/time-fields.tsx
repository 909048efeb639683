import { Fragment, type KeyboardEvent, useState } from 'react';
import { withPlainDigits } from '#common';
import { VisuallyHidden } from '#design';
import type { MessageIdOf } from '#i18n';
import { type timerMessages, useFormatter } from '#i18n/timer';
import type { TimerDuration } from '../../settings/index.ts';
import { spokenTimerField, spokenTimerValue } from '../../time/index.ts';
import { ArrowGlyph, ColonGlyph, SEPARATOR, TWO_DIGITS, TwoDigits } from '../glyphs/index.ts';
import { stepped, type TimeField, timeFields, withTyped } from './edit-time.ts';
import { HoldButton } from './hold-button.tsx';
import { TypedTime } from './typed-time.tsx';
import './time-fields.css';

export interface Typed {
  field: TimeField;
  text: string;
}

type TextId = MessageIdOf<typeof timerMessages>;

/** Ids of a field's controls from top to bottom, and the labels of its arrows. */
export interface TimeControls {
  ids: readonly [up: string, digits: string, down: string];
  arrows: readonly [up: TextId, down: TextId];
}

interface Props {
  time: TimerDuration;
  controls: Readonly<Record<TimeField, TimeControls>>;
  shown?: readonly TimeField[];
  /** Hides the arrows and disables the fields. */
  isReadOnly?: boolean;
  /** Whether Tab leads from field to field, and only the arrow keys lead to the arrows. */
  skipsArrows?: boolean;
  typed: Typed | undefined;
  /** The value that Enter sets if nothing was typed. */
  empty?: string;
  onType: (typed: Typed | undefined) => void;
  onEdit: (change: (time: TimerDuration) => TimerDuration) => void;
  /** Called when a value was typed or an arrow was released. */
  onKeep?: () => void;
}

/** Fields for hours, minutes and seconds. The teacher can press or hold the arrows, or type. */
export function TimeFields({
  time,
  controls,
  shown = timeFields,
  isReadOnly = false,
  skipsArrows = false,
  typed,
  empty,
  onType,
  onEdit,
  onKeep = () => {},
}: Props) {
  const formatter = useFormatter();
  /** The value after an arrow was used, for screen readers. */
  const [said, setSaid] = useState('');
  const units = shown.length * TWO_DIGITS + (shown.length - 1) * (SEPARATOR + 0.3);

  function closeTyped(field: TimeField, text: string): void {
    onType(undefined);
    onEdit((before) => withTyped(before, field, text));
    onKeep();
  }

  const arrow = (field: TimeField, isUp: boolean) => (
    <HoldButton
      id={controls[field].ids[isUp ? 0 : 2]}
      className="time-arrow"
      label={formatter.formatMessage({ id: controls[field].arrows[isUp ? 0 : 1] })}
      tabIndex={skipsArrows ? -1 : 0}
      onStep={() => onEdit((before) => stepped(before, field, isUp ? 1 : -1))}
      onRelease={() => {
        setSaid(spokenTimerValue(field, time[field], formatter));
        onKeep();
      }}
    >
      <ArrowGlyph isUp={isUp} />
    </HoldButton>
  );

  return (
    // biome-ignore lint/a11y/noStaticElementInteractions: the keys move between the controls inside
    <div
      className="time-editor"
      style={{ '--units': units }}
      onKeyDown={(event) =>
        moveFocus(
          event,
          timeFields.map((field) => controls[field].ids),
        )
      }
    >
      {shown.map((field, position) => (
        <Fragment key={field}>
          {position > 0 && (
            <span className="time-colon">
              <ColonGlyph />
            </span>
          )}
          <div className="time-column">
            {!isReadOnly && arrow(field, true)}
            {typed?.field === field ? (
              <TypedTime
                id={controls[field].ids[1]}
                label={formatter.formatMessage({ id: `aria.timerInput.${field}` })}
                text={typed.text}
                before={time[field]}
                empty={empty}
                onType={(text) => onType({ field, text })}
                onDone={(text) => closeTyped(field, text)}
              />
            ) : (
              <button
                id={controls[field].ids[1]}
                type="button"
                className="time-digits"
                aria-label={spokenTimerField(field, time[field], formatter)}
                disabled={isReadOnly}
                onClick={() => onType({ field, text: '' })}
                onKeyDown={(event) => {
                  const digit = withPlainDigits(event.key);
                  if (!/^\d$/.test(digit) || event.altKey || event.ctrlKey || event.metaKey) return;
                  // Otherwise the input that opens gets the digit once more.
                  event.preventDefault();
                  onType({ field, text: digit });
                }}
              >
                <TwoDigits value={time[field]} />
              </button>
            )}
            {!isReadOnly && arrow(field, false)}
          </div>
        </Fragment>
      ))}
      <VisuallyHidden aria-live="polite">{!isReadOnly && said}</VisuallyHidden>
    </div>
  );
}

const ways: Readonly<Record<string, readonly [right: number, down: number]>> = {
  ArrowUp: [0, -1],
  ArrowDown: [0, 1],
  ArrowLeft: [-1, 0],
  ArrowRight: [1, 0],
};

/** Moves the focus between the controls. Arrow keys that lead out of the fields are left to the page. */
function moveFocus(event: KeyboardEvent, columns: readonly (readonly string[])[]): void {
  const way = ways[event.key];
  const column = columns.findIndex((ids) => ids.includes((event.target as Element).id));
  if (!way || column < 0) return;
  const row = columns[column]!.indexOf((event.target as Element).id);
  const target = document.getElementById(columns[column + way[0]]?.[row + way[1]] ?? '');
  if (!target) return;
  event.preventDefault();
  event.stopPropagation();
  target.focus();
}
