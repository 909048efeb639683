import palette from '@mdi/svg/svg/palette-outline.svg';
import { HsvPicker } from '#design';
import { useFormatter } from '#i18n/whiteboard';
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
        popup={() => (
          <HsvPicker
            color={opaque}
            label={formatMessage({ id: 'color.shade' })}
            hueLabel={formatMessage({ id: 'color.hue' })}
            onChange={onChoose}
          />
        )}
      >
        {isOwn && <span className="Swatch" style={{ backgroundColor: opaque }} />}
      </PopupButton>
    </div>
  );
}
