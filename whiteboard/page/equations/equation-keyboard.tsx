import capitals from '@mdi/svg/svg/apple-keyboard-shift.svg';
import down from '@mdi/svg/svg/arrow-down.svg';
import left from '@mdi/svg/svg/arrow-left.svg';
import right from '@mdi/svg/svg/arrow-right.svg';
import up from '@mdi/svg/svg/arrow-up.svg';
import deletion from '@mdi/svg/svg/backspace-outline.svg';
import done from '@mdi/svg/svg/check.svg';
import newLine from '@mdi/svg/svg/keyboard-return.svg';
import clear from '@mdi/svg/svg/trash-can-outline.svg';
import { type ReactNode, useState } from 'react';
import { useFormatter, type WhiteboardMessageId } from '#i18n/whiteboard';
import { EquationAction as Action } from '#platform/engine';
import { useBoard } from '../board/index.ts';
import { BoardButton, useKeyGrid } from '../controls/index.ts';
import { type EquationKey, keyGroups, numberKeys } from './equation-keys.ts';
import { EquationPicture } from './equation-picture.tsx';
import { useEquationInView } from './use-equation-in-view.ts';
import './equations.css';

/** Keys that edit the equation or move its cursor. */
const actions: readonly { action: Action; name: WhiteboardMessageId; icon: string }[] = [
  { action: Action.MoveCursorLeft, name: 'equation.left', icon: left },
  { action: Action.MoveCursorRight, name: 'equation.right', icon: right },
  { action: Action.MoveCursorUp, name: 'equation.up', icon: up },
  { action: Action.MoveCursorDown, name: 'equation.down', icon: down },
  { action: Action.DeleteBackward, name: 'equation.delete', icon: deletion },
  { action: Action.Clear, name: 'equation.clear', icon: clear },
  { action: Action.NewLine, name: 'equation.newLine', icon: newLine },
];

/** Shown while an equation is edited, with the symbols that few keyboards have. */
export function EquationKeyboard() {
  const { formatMessage, locale } = useFormatter();
  const { board } = useBoard(() => undefined);
  const { equationEditor, editor } = board.sdk;
  const [chosen, setChosen] = useState(0);
  const [hasCapitals, setCapitals] = useState(false);
  const grid = useKeyGrid<HTMLElement>();
  useEquationInView(grid.ref);
  const group = keyGroups[chosen]!;
  const write = (key: EquationKey) => {
    if (typeof key === 'string') equationEditor.insertSymbol(key);
    else equationEditor.insertStructure(key.structure);
  };
  const keys = group.keys.map((key, at) => (hasCapitals && group.capitals?.[at]) || key);
  return (
    <section
      {...grid}
      className="BoardBar EquationKeyboard"
      aria-label={formatMessage({ id: 'equation.label' })}
      // Keep the focus in the equation.
      onMouseDown={(event) => event.preventDefault()}
    >
      <div className="EquationGroups">
        {keyGroups.map(({ name, tex }, at) => (
          <BoardButton
            key={name}
            label={formatMessage({ id: name })}
            chosen={at === chosen}
            className="small"
            onPress={() => setChosen(at)}
          >
            <EquationPicture tex={tex} />
          </BoardButton>
        ))}
        <BoardButton
          label={formatMessage({ id: 'action.done' })}
          icon={done}
          className="small"
          onPress={() => editor.deactivateCurrentObject()}
        />
      </div>
      <div className="EquationKeys group" dir="ltr">
        {keys.map((key) => (
          <Key key={typeof key === 'string' ? key : key.name} of={key} write={write} />
        ))}
        {group.capitals && (
          <BoardButton
            label={formatMessage({ id: 'equation.capitals' })}
            icon={capitals}
            chosen={hasCapitals}
            className="EquationKey"
            onPress={() => setCapitals(!hasCapitals)}
          />
        )}
      </div>
      <div className="EquationKeys numbers" dir="ltr">
        {numberKeys(locale).map((key) => (
          <Key key={key} of={key} write={write} />
        ))}
      </div>
      <div className="EquationKeys actions" dir="ltr">
        {actions.map(({ action, name, icon }) => (
          <BoardButton
            key={name}
            label={formatMessage({ id: name })}
            icon={icon}
            className="EquationKey"
            onPress={() => equationEditor.performAction(action)}
          />
        ))}
      </div>
    </section>
  );
}

interface KeyProps {
  of: EquationKey;
  write: (key: EquationKey) => void;
}

function Key({ of, write }: KeyProps): ReactNode {
  const { formatMessage } = useFormatter();
  const isSign = typeof of === 'string';
  const label = isSign ? (of === ' ' ? formatMessage({ id: 'equation.space' }) : of) : formatMessage({ id: of.name });
  return (
    <button
      type="button"
      className="BoardButton EquationKey"
      aria-label={label}
      title={isSign ? undefined : label}
      onClick={() => write(of)}
    >
      {of === ' ' ? '␣' : <EquationPicture tex={isSign ? texOf(of) : of.tex} />}
    </button>
  );
}

/** Escapes characters that have a meaning in TeX. */
function texOf(sign: string): string {
  return /[{}%]/.test(sign) ? `\\${sign}` : sign;
}
