/*
 * Builds the button for one colour slot of an ink, together with the palette popup that replaces
 * its colour. The slot's colour is owned by the parent: `onSelect` makes the slot current,
 * `onColorChange` gives it another colour, and the new value returns as the `color` prop. A
 * palette entry is either a fixed colour or the `SPECTRUM` marker, which becomes a nested button
 * with a free colour picker. Open states are local to each button.
 */
import { Fragment, useState } from 'react';
import { classes, HsvPicker } from '#design';
import { useFormatter } from '#i18n/suite';
import { colorLabel, type Ink, palettes, SPECTRUM } from '../vocabulary/index.ts';
import { ControlButton, type PopupDirection } from './control-button.tsx';
import { PopupButton } from './popup-button.tsx';

interface ColorPaletteButtonProps {
  id: string;
  label: string;
  /**
   * Matched against the palette entries as a string, so a fixed colour has to be spelled exactly
   * as in the palette to show as selected.
   */
  color: string;
  ink: Ink;
  selected: boolean;
  popupDirection: PopupDirection;
  onSelect: (color: string) => void;
  onColorChange: (color: string) => void;
}

/** One of an ink's four colours: the first press selects it, another one opens a palette to replace it. */
export function ColorPaletteButton(props: ColorPaletteButtonProps) {
  const { id, label, color, ink, selected, popupDirection, onSelect, onColorChange } = props;
  const { formatMessage } = useFormatter();
  const [isOpen, setOpen] = useState(false);
  const close = () => setOpen(false);
  // One direction for each column of the palette: the left entry of a row uses `first`, the right
  // one `second`.
  const [first, second] = tooltipPlacements(popupDirection);
  const palette = palettes[ink];
  // Groups the palette into rows of two: entries a, b, c, d become [a, b] and [c, d]. Even indexes
  // start a row and odd ones add nothing themselves. The `!` relies on the palette having an even
  // number of entries.
  const rows = palette.flatMap((entry, index) => (index % 2 === 0 ? [[entry, palette[index + 1]!] as const] : []));
  // The marker counts as selected when the slot's colour isn't in the palette, which means that it
  // was mixed in the picker or comes from elsewhere.
  const option = (entry: string, tooltipPlacement: PopupDirection) =>
    entry === SPECTRUM ? (
      <SpectrumColorButton
        id={`${id}:option-${entry}`}
        color={color}
        selected={!palette.includes(color)}
        popupDirection={popupDirection}
        onColorChange={onColorChange}
      />
    ) : (
      <ColorOptionButton
        id={`${id}:option-${entry}`}
        color={entry}
        selected={entry === color}
        tooltipPlacement={tooltipPlacement}
        onSelect={() => {
          // A fixed colour is a finished choice, so the palette closes. The picker's changes go
          // out without closing it, because the teacher may still be moving through the colours.
          onColorChange(entry);
          close();
        }}
      />
    );
  return (
    <PopupButton
      id={id}
      label={label}
      aria-description={formatMessage({ id: colorLabel(color) })}
      selected={selected}
      popupDirection={popupDirection}
      open={isOpen && selected}
      onClose={close}
      onClick={() => (selected ? setOpen(true) : onSelect(color))}
      popupClassName="palette"
      popup={rows.map(([left, right]) => (
        <div key={left} className="button-row">
          <Fragment key={left}>{option(left, first)}</Fragment>
          <Fragment key={right}>{option(right, second)}</Fragment>
        </div>
      ))}
    >
      <span className="color" style={{ backgroundColor: color }} />
    </PopupButton>
  );
}

interface ColorOptionButtonProps {
  id: string;
  color: string;
  selected: boolean;
  tooltipPlacement: PopupDirection;
  onSelect: () => void;
}

function ColorOptionButton({ color, onSelect, ...button }: ColorOptionButtonProps) {
  const { formatMessage } = useFormatter();
  return (
    <ControlButton {...button} label={formatMessage({ id: colorLabel(color) })} onClick={onSelect}>
      <span className="color" data-testid="inner.shape" style={{ backgroundColor: color }} />
    </ControlButton>
  );
}

interface SpectrumColorButtonProps {
  id: string;
  color: string;
  selected: boolean;
  popupDirection: PopupDirection;
  onColorChange: (color: string) => void;
}

/** Opens the colour picker. The ink gets each colour immediately while the teacher moves through the picker. */
function SpectrumColorButton({ color, onColorChange, ...button }: SpectrumColorButtonProps) {
  const { formatMessage } = useFormatter();
  // Separate from the palette's own `isOpen`, so this button toggles the picker while the palette
  // stays open around it.
  const [isOpen, setOpen] = useState(false);
  return (
    <PopupButton
      {...button}
      label={formatMessage({ id: 'colors.custom' })}
      open={isOpen}
      onClose={() => setOpen(false)}
      onClick={() => setOpen(!isOpen)}
      popupClassName={SPECTRUM}
      popup={<HsvPicker color={color} label={formatMessage({ id: 'colors.custom' })} onChange={onColorChange} />}
    >
      <span className={classes('color', SPECTRUM)} />
    </PopupButton>
  );
}

/**
 * Returns the tooltip directions for the two columns, away from each other. Right-to-left pages mirror them
 * automatically.
 */
function tooltipPlacements(popupDirection: PopupDirection): readonly [PopupDirection, PopupDirection] {
  // For 'top' or 'bottom' the columns get 'left' and 'right'. For a popup at the side they get
  // 'top' and 'bottom'.
  return popupDirection === 'left' || popupDirection === 'right' ? ['top', 'bottom'] : ['left', 'right'];
}
