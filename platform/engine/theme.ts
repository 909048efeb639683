import { colorToHex, type EngineColor, hexToColor } from './color.ts';

/** The look of everything that the engine itself draws over a slide. Sizes are in style pixels. */
export interface EngineTheme {
  selectionEnabledColor: EngineColor;
  /** For a selection that can't be moved. */
  selectionDisabledColor: EngineColor;
  resizeHandleStrokeColor: EngineColor;
  resizeHandleFillColor: EngineColor;
  /** For the lines that show where objects line up. */
  snapGuideColor: EngineColor;
  buttonBackgroundColor: EngineColor;
  buttonForegroundColor: EngineColor;
  placeholderBackgroundColor: EngineColor;
  placeholderBorderColor: EngineColor;
  placeholderTextColor: EngineColor;
  placeholderFontFamily: string;
  /** In slide units. */
  placeholderFontSize: number;
}

const blue = hexToColor('#1a73e8');
const white = hexToColor('#ffffff');
const violet = hexToColor('#9955c6');

const defaultTheme: Readonly<EngineTheme> = {
  selectionEnabledColor: blue,
  selectionDisabledColor: hexToColor('#80868b'),
  resizeHandleStrokeColor: blue,
  resizeHandleFillColor: white,
  snapGuideColor: hexToColor('#e8388a'),
  buttonBackgroundColor: blue,
  buttonForegroundColor: white,
  placeholderBackgroundColor: hexToColor('#f6f1ffe6'),
  placeholderBorderColor: violet,
  placeholderTextColor: violet,
  placeholderFontFamily: '"Noto Sans", sans-serif',
  placeholderFontSize: 24,
};

let current = defaultTheme;

/** Everything that the theme leaves out gets its default. */
export function setTheme(theme: Partial<EngineTheme>): void {
  const given = Object.entries(theme).filter(([, value]) => value !== undefined);
  current = { ...defaultTheme, ...Object.fromEntries(given) };
}

export function themeValue<Name extends keyof EngineTheme>(name: Name): EngineTheme[Name] {
  return current[name];
}

type ColorName = {
  [Name in keyof EngineTheme]: EngineTheme[Name] extends EngineColor ? Name : never;
}[keyof EngineTheme];

/** Returns a colour in the form that a canvas needs. */
export function themeColor(name: ColorName): string {
  return colorToHex(current[name]);
}
