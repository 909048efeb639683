import { type EngineTheme, hexToColor } from '#platform/engine';

type ColorName = Extract<keyof EngineTheme, `${string}Color`>;

/** How the engine's own things look. Colours are "#rrggbb" or "#rrggbbaa"; what is left out looks as the engine has it. */
export type WhiteboardTheme = { [Name in ColorName as `${Name}Hex`]?: string } & Partial<Omit<EngineTheme, ColorName>>;

export function toEngineTheme(theme: WhiteboardTheme = {}): Partial<EngineTheme> {
  const values = Object.entries(theme).flatMap(([name, value]): [string, unknown][] => {
    if (!name.endsWith('ColorHex')) return [[name, value]];
    return value ? [[name.slice(0, -'Hex'.length), hexToColor(String(value))]] : [];
  });
  return Object.fromEntries(values);
}
