/*
 * Builds the controls for choosing a stroke size: single dot buttons, and a tool button that
 * offers them in a popup. Only the popup's open state lives here. The thickness and selection come
 * in as props and choices go out through callbacks, so the parent has to pass new values back
 * before the buttons change.
 */
import { useState } from 'react';
import { useFormatter } from '#i18n/suite';
import {
  type BrushSize,
  brushIndicatorDiameter,
  brushSizeLabel,
  brushSizes,
  type ControlIcon,
  rowOf,
} from '../vocabulary/index.ts';
import { ControlButton, type PopupDirection } from './control-button.tsx';
import { PopupButton } from './popup-button.tsx';

interface BrushSizeOptionProps {
  id: string;
  size: BrushSize;
  selected: boolean;
  tooltipPlacement: PopupDirection;
  onSelect: (size: BrushSize) => void;
}

/** A brush size, shown as a dot. */
export function BrushSizeOption({ id, size, selected, tooltipPlacement, onSelect }: BrushSizeOptionProps) {
  const { formatMessage } = useFormatter();
  const diameter = brushIndicatorDiameter(size);
  return (
    <ControlButton
      id={id}
      label={formatMessage({ id: rowOf(size).label })}
      selected={selected}
      tooltipPlacement={tooltipPlacement}
      onClick={() => onSelect(size)}
    >
      <span className="brush-size-indicator" data-testid="inner.shape" style={{ width: diameter, height: diameter }} />
    </ControlButton>
  );
}

interface BrushSizeButtonProps {
  id: string;
  label: string;
  icon: ControlIcon;
  /**
   * Compared with the sizes by `===`, so a thickness that equals none of them leaves every dot
   * unselected.
   */
  thickness: number;
  selected: boolean;
  popupDirection: PopupDirection;
  onSelect: () => void;
  onSizeSelect: (size: BrushSize) => void;
}

/** A tool's button: the first press selects the tool, another one opens its sizes. */
export function BrushSizeButton({ thickness, onSelect, onSizeSelect, ...button }: BrushSizeButtonProps) {
  const { formatMessage } = useFormatter();
  // The popup shows only while `selected` is true as well, so switching to another tool hides it.
  const [isOpen, setOpen] = useState(false);
  const { id, selected, popupDirection } = button;
  // Keeps the dots' tooltips off the popup's own axis: 'bottom' gives tooltips on the right,
  // 'left' gives them on top.
  const isAbove = popupDirection === 'top' || popupDirection === 'bottom';
  // If this is falsy, the button gets no spoken description.
  const size = brushSizeLabel(thickness);
  const choose = (size: BrushSize) => {
    setOpen(false);
    onSizeSelect(size);
  };
  return (
    <PopupButton
      {...button}
      // Read aloud when the focus returns from the sizes.
      aria-description={size && formatMessage({ id: size })}
      open={isOpen && selected}
      onClose={() => setOpen(false)}
      onClick={() => (selected ? setOpen(true) : onSelect())}
      popup={brushSizes.map((size) => (
        <BrushSizeOption
          key={size}
          id={`${id}:option-${rowOf(size).key}`}
          size={size}
          selected={size === thickness}
          tooltipPlacement={isAbove ? 'right' : 'top'}
          onSelect={choose}
        />
      ))}
    />
  );
}
