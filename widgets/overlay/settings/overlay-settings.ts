import type { OverlayInputMode } from '../canvas/input-mode.ts';
import { type DecorationId, decorationChoices } from './decorations.ts';
import { isPatternId, type PatternId } from './patterns.ts';

/** A teacher's settings for an overlay. */
export interface OverlaySettings {
  backgroundStyle: 'solid' | 'pattern';
  /** "#" and six upper-case hexadecimal digits. */
  backgroundColor: string;
  /** Opacity from 0 to 1, separate for each style. */
  backgroundAlpha: number;
  decoration: DecorationId | null;
  pattern: PatternId;
  patternAlpha: number;
  inputMode: OverlayInputMode;
  arrowStepSize: number;
}

export const overlaySettingsDefaults: OverlaySettings = {
  backgroundStyle: 'solid',
  backgroundColor: '#1E1A28',
  backgroundAlpha: 1,
  decoration: null,
  pattern: 'pattern-1',
  patternAlpha: 1,
  inputMode: 'indirect',
  arrowStepSize: 100,
};

export const arrowStepLimits = { min: 20, max: 100 };

/** Functions that validate the fields of a stored record. They return undefined for an invalid value. */
export type FieldReaders<Settings> = {
  readonly [Field in keyof Settings]: (value: unknown) => Settings[Field] | undefined;
};

export const overlaySettingsReaders: FieldReaders<OverlaySettings> = {
  backgroundStyle: oneOf('solid', 'pattern'),
  backgroundColor: (value) =>
    typeof value === 'string' && /^#[\da-f]{6}$/i.test(value) ? value.toUpperCase() : undefined,
  backgroundAlpha: between(0, 1),
  decoration: oneOf(null, ...decorationChoices.map(({ id }) => id)),
  pattern: (value) => (isPatternId(value) ? value : undefined),
  patternAlpha: between(0, 1),
  inputMode: oneOf('direct', 'indirect'),
  arrowStepSize: between(arrowStepLimits.min, arrowStepLimits.max),
};

/** Returns a complete record. Invalid or missing fields get their default values. */
export function repairSettings<Settings extends object>(
  stored: unknown,
  defaults: Settings,
  readers: FieldReaders<Settings>,
): Settings {
  const found = (typeof stored === 'object' && stored !== null ? stored : {}) as Partial<Settings>;
  const fields = Object.keys(defaults) as (keyof Settings)[];
  return Object.fromEntries(
    fields.map((field) => [field, readers[field](found[field]) ?? defaults[field]]),
  ) as unknown as Settings;
}

/** The opacity of the current style. */
export function overlayOpacity({ backgroundStyle, backgroundAlpha, patternAlpha }: OverlaySettings): number {
  return backgroundStyle === 'solid' ? backgroundAlpha : patternAlpha;
}

/** The change that sets the opacity of the current style. */
export function opacityPatch({ backgroundStyle }: OverlaySettings, opacity: number): Partial<OverlaySettings> {
  return backgroundStyle === 'solid' ? { backgroundAlpha: opacity } : { patternAlpha: opacity };
}

function oneOf<const Values extends readonly unknown[]>(...values: Values) {
  return (value: unknown) => (values.includes(value) ? (value as Values[number]) : undefined);
}

function between(low: number, high: number) {
  return (value: unknown) =>
    typeof value === 'number' && Number.isFinite(value) && value >= low && value <= high ? value : undefined;
}
