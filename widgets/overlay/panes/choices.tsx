import { type CSSProperties, type KeyboardEvent, type ReactNode, useId, useRef, useState } from 'react';
import { classes, VisuallyHidden } from '#design';
import type { Direction } from '#i18n';

export interface Choice<Id extends string> {
  id: Id;
  /** Its name, also for a screen reader. */
  label: string;
  picture: ReactNode;
}

interface Props<Id extends string> {
  /** Begins the class name, and marks the buttons: `data-pattern-choice`. */
  name: 'decoration' | 'pattern' | 'shape';
  legend: string;
  isLegendHidden?: boolean;
  choices: readonly Choice<Id>[];
  current: Id | null;
  /** Buttons in a row. */
  columns: number;
  /** "toggle": a second press takes the choice back. */
  kind: 'toggle' | 'radio';
  /** Names the current choice. */
  selected: (label: string) => string;
  direction: Direction;
  onChoose: (id: Id, label: string) => void;
  /** An arrow key leads out of the grid; answers whether it has led anywhere. */
  onNavigateOut: (side: 'before' | 'after') => boolean;
}

/** A grid of pictures to choose from. The arrow keys move in it, and one button of it is in the Tab order. */
export function Choices<Id extends string>(props: Props<Id>) {
  const { name, legend, isLegendHidden, choices, current, columns, kind, selected, direction } = props;
  const row = useRef<HTMLDivElement>(null);
  const legendId = useId();
  const [roving, setRoving] = useRoving(choices.findIndex(({ id }) => id === current));

  const move = (event: KeyboardEvent) => {
    const { key } = event;
    const along = direction === 'rtl' ? -1 : 1;
    const step = { ArrowRight: along, ArrowLeft: -along, ArrowDown: columns, ArrowUp: -columns }[key];
    if (step === undefined) return;
    const next = row.current?.querySelectorAll('button')[roving + step];
    const leaves = !next && Math.abs(step) === columns && key !== 'ArrowRight' && key !== 'ArrowLeft';
    if (leaves && !props.onNavigateOut(step < 0 ? 'before' : 'after')) return;
    next?.focus();
    event.preventDefault();
    event.stopPropagation();
  };

  return (
    <fieldset className="spotlight-choice-fieldset">
      <legend id={legendId}>{isLegendHidden ? <VisuallyHidden>{legend}</VisuallyHidden> : legend}</legend>
      <div
        ref={row}
        className={`spotlight-choice-row spotlight-${name}-choices`}
        style={{ '--columns': columns } as CSSProperties}
        {...(kind === 'radio' && { role: 'radiogroup', 'aria-labelledby': legendId })}
      >
        {choices.map(({ id, label, picture }, index) => {
          const isCurrent = id === current;
          return (
            <button
              key={id}
              type="button"
              className={classes('spotlight-choice', isCurrent && 'is-selected')}
              {...{ [`data-${name}-choice`]: id }}
              {...(kind === 'radio' ? { role: 'radio', 'aria-checked': isCurrent } : { 'aria-pressed': isCurrent })}
              aria-label={isCurrent ? selected(label) : label}
              tabIndex={index === roving ? 0 : -1}
              onFocus={() => setRoving(index)}
              onKeyDown={move}
              onClick={() => props.onChoose(id, label)}
            >
              {picture}
            </button>
          );
        })}
      </div>
    </fieldset>
  );
}

/** The button in the Tab order: the current choice until the focus has moved, and again when the choice changes. */
function useRoving(chosen: number): [roving: number, setRoving: (index: number) => void] {
  const start = Math.max(0, chosen);
  const [state, setState] = useState({ chosen, roving: start });
  const roving = state.chosen === chosen ? state.roving : start;
  return [roving, (index) => setState({ chosen, roving: index })];
}
