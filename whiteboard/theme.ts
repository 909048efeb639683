import { type EngineTheme, hexToColor } from '#platform/engine';

type ColorName = Extract<keyof EngineTheme, `${string}Color`>;

/**
 * The look of what the engine draws itself. Colours are "#rrggbb" or "#rrggbbaa". Missing values keep the engine's
 * defaults.
 */
export type WhiteboardTheme = { [Name in ColorName as `${Name}Hex`]?: string } & Partial<Omit<EngineTheme, ColorName>>;

export function toEngineTheme(theme: WhiteboardTheme = {}): Partial<EngineTheme> {
  const values = Object.entries(theme).flatMap(([name, value]): [string, unknown][] => {
    if (!name.endsWith('ColorHex')) return [[name, value]];
    return value ? [[name.slice(0, -'Hex'.length), hexToColor(String(value))]] : [];
  });
  return Object.fromEntries(values);
}
