/** The translated texts of a colour picker. */
export interface ColourPickerLabels {
  /** Shown above the swatches. */
  group: string;
  /** Name of the custom swatch and its panel. */
  custom: string;
  saturationValue: string;
  hue: string;
  /** Spoken values. The arguments are integers. */
  saturationValueText: (saturation: number, brightness: number) => string;
  hueValueText: (hue: number) => string;
  /**
   * Instructions for the keys: in the first mode arrows move between the two controls, and in the second one they
   * change the colour.
   */
  navigationInstructions: string;
  activeInstructions: string;
  /** Returns the accessible name of the selected swatch. */
  selected: (label: string) => string;
}

export const ColourPickerArrowKeys: ReadonlySet<string> = new Set(['ArrowUp', 'ArrowDown', 'ArrowLeft', 'ArrowRight']);
