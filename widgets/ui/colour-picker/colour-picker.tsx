import { type CSSProperties, useId, useRef, useState } from 'react';
import { contrastForeground, type HsvColour, hexToHsv, hsvToHex, wrapHue } from '#design';
import type { Direction } from '#i18n';
import { ColourPickerCustomPanel, useCustomPanel } from './custom-panel.tsx';
import type { ColourPickerLabels } from './labels.ts';
import { type ColourPreset, Swatches } from './swatches.tsx';
import './colour-picker.css';

export interface ColourPickerProps {
  /** "#" and six hexadecimal digits. */
  value: string;
  presets: readonly ColourPreset[];
  labels: ColourPickerLabels;
  /** Called with a colour in upper case. */
  onChange: (colour: string) => void;
  direction?: Direction;
  /** Number of swatches in a row. */
  columns?: number;
  customSwatchImageSrc?: string;
  /** "overlay" shows the panel for the custom colour above the whole window. */
  customPickerPresentation?: 'inline' | 'overlay';
  /** Called when an arrow key leaves the grid. The parent then moves the focus. */
  onNavigateOut?: (side: 'before' | 'after') => void;
}

/** A grid of colours. Its last swatch opens a panel for any other colour. The parent stores the value. */
export function ColourPicker({
  value,
  presets,
  labels,
  onChange,
  direction = 'ltr',
  columns = 6,
  customSwatchImageSrc,
  customPickerPresentation = 'inline',
  onNavigateOut,
}: ColourPickerProps) {
  if (!Number.isInteger(columns) || columns < 1) {
    throw new RangeError(`ColourPicker columns must be a positive integer, received "${columns}"`);
  }
  const panelId = useId();
  const customSwatch = useRef<HTMLButtonElement>(null);
  const [colour, report] = useColourWithHue(value, onChange);
  const custom = useCustomPanel({
    colour,
    onChange: report,
    direction,
    modal: customPickerPresentation === 'overlay',
    onClosed: () => customSwatch.current?.focus(),
  });
  const look = {
    '--widget-colour-picker-columns': columns,
    '--widget-colour-picker-selection-foreground': contrastForeground(value),
    '--widget-colour-picker-hue-foreground': contrastForeground(
      hsvToHex({ hue: colour.hue, saturation: 100, value: 100 }),
    ),
  } as CSSProperties;

  return (
    // Also handles the keys of the custom panel, which React bubbles to here from elsewhere in the document.
    <fieldset className="widget-colour-picker" dir={direction} style={look} onKeyDownCapture={custom.handleKey}>
      <legend>{labels.group}</legend>
      <Swatches
        value={value}
        presets={presets}
        labels={labels}
        direction={direction}
        columns={columns}
        onChoose={(chosen) => onChange(chosen.toUpperCase())}
        onNavigateOut={onNavigateOut}
        custom={{
          ref: customSwatch,
          imageSrc: customSwatchImageSrc,
          panelId,
          isOpen: custom.isOpen,
          open: custom.open,
        }}
      />
      {custom.isOpen && (
        <ColourPickerCustomPanel
          id={panelId}
          panel={custom}
          colour={colour}
          labels={labels}
          direction={direction}
          look={look}
          onChange={report}
        />
      )}
    </fieldset>
  );
}

/**
 * Remembers the last selected hue while it results in the same colour text. Greys have no hue, and converting a colour
 * to text rounds it.
 */
function useColourWithHue(value: string, onChange: (colour: string) => void) {
  const own = hexToHsv(value);
  const [lastHue, setLastHue] = useState(own.hue);
  const hue = hsvToHex({ ...own, hue: lastHue }) === value.toUpperCase() ? lastHue : own.hue;
  if (hue !== lastHue) setLastHue(hue);
  const report = (colour: HsvColour) => {
    setLastHue(colour.hue === 360 ? 360 : wrapHue(colour.hue));
    onChange(hsvToHex(colour));
  };
  return [{ ...own, hue }, report] as const;
}
