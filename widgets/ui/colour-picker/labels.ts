/** The texts of a colour picker, in the language of its widget. */
export interface ColourPickerLabels {
  /** Over the swatches. */
  group: string;
  /** Names the swatch of any other colour, and the panel that it opens. */
  custom: string;
  saturationValue: string;
  hue: string;
  /** Spoken values; the arguments are whole numbers. */
  saturationValueText: (saturation: number, brightness: number) => string;
  hueValueText: (hue: number) => string;
  /** How the keys work while the arrows move between the two controls, and while they change the colour. */
  navigationInstructions: string;
  activeInstructions: string;
  /** Names a chosen swatch. */
  selected: (label: string) => string;
}

export const ColourPickerArrowKeys: ReadonlySet<string> = new Set(['ArrowUp', 'ArrowDown', 'ArrowLeft', 'ArrowRight']);
