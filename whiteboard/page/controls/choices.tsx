import { type KeyboardEvent, type ReactNode, useRef } from 'react';
import { classes } from '#design';

export interface Choice<Value> {
  value: Value;
  label: string;
  picture: ReactNode;
}

interface ChoicesProps<Value> {
  label: string;
  choices: readonly Choice<Value>[];
  value: Value | undefined;
  onChoose: (value: Value) => void;
  className?: string;
}

/** A group of radio buttons with pictures. The arrow keys move between them. */
export function Choices<Value extends string | number>({
  label,
  choices,
  value,
  onChoose,
  className,
}: ChoicesProps<Value>) {
  const group = useRef<HTMLDivElement>(null);
  const chosen = choices.findIndex((choice) => choice.value === value);
  const move = (event: KeyboardEvent) => {
    const isRtl = getComputedStyle(event.currentTarget).direction === 'rtl';
    const steps: Readonly<Record<string, number>> = {
      ArrowDown: 1,
      ArrowUp: -1,
      ArrowRight: isRtl ? -1 : 1,
      ArrowLeft: isRtl ? 1 : -1,
    };
    const step = steps[event.key];
    const buttons = [...(group.current?.querySelectorAll('button') ?? [])];
    const from = buttons.indexOf(document.activeElement as HTMLButtonElement);
    if (!step || from < 0 || event.ctrlKey || event.metaKey || event.altKey) return;
    event.preventDefault();
    event.stopPropagation();
    const next = (from + step + choices.length) % choices.length;
    buttons[next]?.focus();
    onChoose(choices[next]!.value);
  };
  return (
    <div ref={group} role="radiogroup" aria-label={label} className={classes('Choices', className)} onKeyDown={move}>
      {choices.map((choice, index) => (
        <ChoiceButton
          key={choice.value}
          {...choice}
          isChosen={index === chosen}
          isEntry={index === Math.max(chosen, 0)}
          choose={() => onChoose(choice.value)}
        />
      ))}
    </div>
  );
}

interface ChoiceButtonProps extends Omit<Choice<unknown>, 'value'> {
  isChosen: boolean;
  /** Whether Tab reaches the group at this button. */
  isEntry: boolean;
  choose: () => void;
}

function ChoiceButton({ label, picture, isChosen, isEntry, choose }: ChoiceButtonProps) {
  return (
    // biome-ignore lint/a11y/useSemanticElements: a radio button can't hold a picture
    <button
      type="button"
      role="radio"
      aria-checked={isChosen}
      aria-label={label}
      title={label}
      tabIndex={isEntry ? 0 : -1}
      className="Choice"
      onClick={choose}
    >
      {picture}
    </button>
  );
}
