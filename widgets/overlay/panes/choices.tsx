import { type CSSProperties, type KeyboardEvent, type ReactNode, useId, useRef, useState } from 'react';
import { classes, VisuallyHidden } from '#design';
import type { Direction } from '#i18n';

export interface Choice<Id extends string> {
  id: Id;
  /** Also the accessible name. */
  label: string;
  picture: ReactNode;
}

interface Props<Id extends string> {
  /** Part of the class names, and of the attribute of the buttons: `data-pattern-choice`. */
  name: 'decoration' | 'pattern' | 'shape';
  legend: string;
  isLegendHidden?: boolean;
  choices: readonly Choice<Id>[];
  current: Id | null;
  /** Number of buttons in a row. */
  columns: number;
  /** "toggle": pressing a selected button again clears the selection. */
  kind: 'toggle' | 'radio';
  /** Returns the accessible name of the selected choice. */
  selected: (label: string) => string;
  direction: Direction;
  onChoose: (id: Id, label: string) => void;
  /** Called when an arrow key leaves the grid. Returns whether the focus was moved. */
  onNavigateOut: (side: 'before' | 'after') => boolean;
}

/** A grid of pictures to choose from. Arrow keys move within it, and it is a single stop for Tab. */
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

/**
 * The index of the button that Tab reaches: first the selected one, then the last one that had the focus. A new
 * selection resets it.
 */
function useRoving(chosen: number): [roving: number, setRoving: (index: number) => void] {
  const start = Math.max(0, chosen);
  const [state, setState] = useState({ chosen, roving: start });
  const roving = state.chosen === chosen ? state.roving : start;
  return [roving, (index) => setState({ chosen, roving: index })];
}
