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
  /** Gets the digits in upper case. */
  onChange: (colour: string) => void;
  direction?: Direction;
  /** Swatches in a row. */
  columns?: number;
  customSwatchImageSrc?: string;
  /** "overlay" shows the custom colour over the whole window. */
  customPickerPresentation?: 'inline' | 'overlay';
  /** An arrow key leads out of the grid: the page around moves the focus. */
  onNavigateOut?: (side: 'before' | 'after') => void;
}

/** A grid of colours, whose last swatch opens an area for any other. The colour itself is kept by whoever uses it. */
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
    // Hears the keys of the custom panel too, wherever in the page that is shown.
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
 * Greys have no hue, and a colour text rounds it: the hue that was chosen last stays for as long as it gives the same
 * text.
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
