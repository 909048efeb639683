import palette from '@mdi/svg/svg/palette-outline.svg';
import { useEffect, useRef } from 'react';
import type { Remover } from '#common';
import { HsvPicker } from '#design';
import { useFormatter } from '#i18n/whiteboard';
import { useBoard } from '../board/use-board.ts';
import type { NamedColor } from '../tools/inks.ts';
import { Choices } from './choices.tsx';
import { PopupButton } from './popup-button.tsx';

interface ColorChoicesProps {
  label: string;
  colors: readonly NamedColor[];
  /** "#rrggbb" in lower case, optionally with an alpha value. */
  value: string;
  /** The label of "no colour". Without it, a colour must be chosen. */
  none?: string;
  onChoose: (color: string) => void;
}

const noColor = '#00000000';

/** Some colours to choose from, and a picker for all others. */
export function ColorChoices({ label, colors, value, none, onChoose }: ColorChoicesProps) {
  const { formatMessage } = useFormatter();
  const isNone = /^#......00$/.test(value);
  const opaque = value.slice(0, 7).toLowerCase();
  const isOwn = !isNone && !colors.some(({ color }) => color === opaque);
  return (
    <div className="OptionGroup">
      <Choices
        label={label}
        value={isNone ? noColor : opaque}
        choices={[
          ...(none === undefined ? [] : [{ value: noColor, label: none, picture: <span className="Swatch none" /> }]),
          ...colors.map(({ color, name }) => ({
            value: color,
            label: formatMessage({ id: name }),
            picture: <span className="Swatch" style={{ backgroundColor: color }} />,
          })),
        ]}
        onChoose={onChoose}
      />
      <PopupButton
        label={formatMessage({ id: 'color.own' })}
        icon={isOwn ? undefined : palette}
        chosen={isOwn}
        className="small"
        popup={() => <OwnColor color={opaque} onChoose={onChoose} />}
      >
        {isOwn && <span className="Swatch" style={{ backgroundColor: opaque }} />}
      </PopupButton>
    </div>
  );
}

/** A picker for any colour. All that one drag or one held key chooses is undone in one step. */
function OwnColor({ color, onChoose }: { color: string; onChoose: (color: string) => void }) {
  const { formatMessage } = useFormatter();
  const { board } = useBoard(() => undefined);
  const endStep = useRef<Remover>(undefined);
  const begin = () => {
    endStep.current ??= board.sdk.editor.joinSteps();
  };
  useEffect(() => {
    const end = () => {
      endStep.current?.();
      endStep.current = undefined;
    };
    const ends = ['pointerup', 'pointercancel', 'keyup', 'blur'] as const;
    for (const type of ends) window.addEventListener(type, end);
    return () => {
      for (const type of ends) window.removeEventListener(type, end);
      end();
    };
  }, []);
  return (
    <div className="OwnColor" onPointerDownCapture={begin} onKeyDownCapture={begin}>
      <HsvPicker
        color={color}
        label={formatMessage({ id: 'color.shade' })}
        hueLabel={formatMessage({ id: 'color.hue' })}
        onChange={onChoose}
      />
    </div>
  );
}
