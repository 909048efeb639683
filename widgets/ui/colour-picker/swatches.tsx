// biome-ignore-all lint/a11y/useSemanticElements: a table would draw borders and cells of its own
// biome-ignore-all lint/a11y/useFocusableInteractive: the swatches take the focus, one at a time
import { type CSSProperties, type KeyboardEvent, type Ref, useEffect, useState } from 'react';
import type { Direction } from '#i18n';
import { ColourPickerArrowKeys, type ColourPickerLabels } from './labels.ts';

export interface ColourPreset {
  /** "#" and six hexadecimal digits. */
  value: string;
  label: string;
}

interface Props {
  value: string;
  presets: readonly ColourPreset[];
  labels: ColourPickerLabels;
  direction: Direction;
  columns: number;
  onChoose: (colour: string) => void;
  /**
   * Called when Up or Down finds no swatch to move to.
   */
  onNavigateOut: ((side: 'before' | 'after') => void) | undefined;
  /** The last swatch, which opens the panel for a custom colour. */
  custom: {
    /**
     * Lets the picker return the focus to this swatch when the panel closes.
     */
    ref: Ref<HTMLButtonElement>;
    imageSrc: string | undefined;
    panelId: string;
    isOpen: boolean;
    open: () => void;
  };
}

/** A single stop for Tab. Arrow keys move between the swatches. */
export function Swatches({ value, presets, labels, direction, columns, onChoose, onNavigateOut, custom }: Props) {
  const customIndex = presets.length;
  // Compares without regard to case. If two presets share a colour, the first counts as selected;
  // if none matches, the custom swatch does.
  const known = presets.findIndex((preset) => preset.value.toUpperCase() === value.toUpperCase());
  const selected = known < 0 ? customIndex : known;
  const [tabStop, setTabStop] = useState(selected);
  // When the colour changes, Tab leads to the selected swatch again, even if the focus had moved
  // the stop elsewhere.
  useEffect(() => setTabStop(selected), [selected]);

  // Props shared by presets and the custom swatch. The data attribute is what the key handler
  // searches for, so a swatch without it couldn't be reached by arrows.
  const swatch = (index: number, label: string, colour: string) => ({
    type: 'button' as const,
    style: { '--widget-colour-swatch': colour } as CSSProperties,
    'aria-label': selected === index ? labels.selected(label) : label,
    'aria-pressed': selected === index,
    tabIndex: tabStop === index ? 0 : -1,
    'data-colour-swatch': '',
    // Keeps the stop on the swatch focused last, whether by arrow key, press or script, so Tab
    // returns there.
    onFocus: () => setTabStop(index),
  });

  const presetSwatch = ({ value, label }: ColourPreset, index: number) => (
    <button {...swatch(index, label, value)} className="widget-colour-picker__swatch" onClick={() => onChoose(value)} />
  );

  // Without an image, the swatch shows the current colour, and a plus sign as long as a preset is
  // selected.
  const customSwatch = () => (
    <button
      {...swatch(customIndex, labels.custom, custom.imageSrc ? 'transparent' : value)}
      ref={custom.ref}
      className="widget-colour-picker__swatch widget-colour-picker__custom"
      aria-expanded={custom.isOpen}
      aria-controls={custom.panelId}
      onClick={custom.open}
    >
      {custom.imageSrc ? (
        <img className="widget-colour-picker__custom-image" src={custom.imageSrc} alt="" />
      ) : (
        selected !== customIndex && <span aria-hidden="true">+</span>
      )}
    </button>
  );

  const handleKey = (event: KeyboardEvent) => {
    if (!ColourPickerArrowKeys.has(event.key)) return;
    // Document order equals index order, so positions in this list can be used for the row
    // calculation.
    const swatches = [...event.currentTarget.querySelectorAll<HTMLElement>('[data-colour-swatch]')];
    const index = swatches.indexOf(event.target as HTMLElement);
    if (index < 0) return;
    event.preventDefault();
    // With eight swatches in rows of six, Right from 5 leads to 6, which is in another row, so the
    // focus stays. Down from 0 also leads to 6 and moves there. Down from 2 leads to 8, which
    // doesn't exist, and leaves the grid.
    const target = index + stepOf(event.key, columns, direction);
    const upOrDown = event.key === 'ArrowUp' || event.key === 'ArrowDown';
    if (swatches[target] && (upOrDown || rowOf(target, columns) === rowOf(index, columns))) {
      swatches[target].focus();
    } else if (upOrDown) {
      // Keeps a surrounding dialog from moving the focus a second time after the parent has done
      // so.
      event.stopPropagation();
      onNavigateOut?.(event.key === 'ArrowUp' ? 'before' : 'after');
    }
  };

  // One place for each preset and a last one for the custom swatch. Seven presets in six columns
  // give rows starting at 0 and 6. The columns must be a positive integer, which the picker checks
  // before rendering this.
  const places = Array.from({ length: customIndex + 1 }, (_, index) => index);
  const rows = places.filter((index) => index % columns === 0);
  return (
    <div role="grid" className="widget-colour-picker__swatches" aria-label={labels.group} onKeyDown={handleKey}>
      {rows.map((start) => (
        <div key={start} role="row" className="widget-colour-picker__row">
          {places.slice(start, start + columns).map((index) => (
            <div key={index} role="gridcell" aria-selected={selected === index}>
              {presets[index] ? presetSwatch(presets[index], index) : customSwatch()}
            </div>
          ))}
        </div>
      ))}
    </div>
  );
}

/**
 * Left and right swap on a right-to-left page, where index 1 lies to the left of index 0: there,
 * Left gives 1 and Right gives -1.
 */
function stepOf(key: string, columns: number, direction: Direction): number {
  if (key === 'ArrowUp') return -columns;
  if (key === 'ArrowDown') return columns;
  return (key === 'ArrowRight') === (direction === 'ltr') ? 1 : -1;
}

/**
 * With six columns, index 5 is in row 0 and index 6 in row 1.
 */
function rowOf(index: number, columns: number): number {
  return Math.floor(index / columns);
}
