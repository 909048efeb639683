import type { Size } from '#common';
import type { ToolConfigurationState } from '#whiteboard';
import { defaultColors } from '../store/colors-slice.ts';
import type { AnnotatePatch, AnnotateState, AnnotateTheme, ColorsState } from '../store/index.ts';
import { BrushSize, brushSizes, ColorOption, colorOptions, type Ink } from '../vocabulary/index.ts';

interface ColorEntry {
  /** Signed 32-bit integer: alpha, red, green, blue. */
  color: number;
  selectedState: boolean;
  index: number;
}

/** A teacher's preferences for Annotate. All versions and systems share this format. */
export interface AnnotatePreferences {
  eraser: { eraserSizeIndex: number };
  highlighter: { highlighterColors: ColorEntry[]; highlighterSizeIndex: number };
  pen: { penColors: ColorEntry[]; penSizeIndex: number };
  pencil?: { pencilColors: ColorEntry[]; pencilSizeIndex: number };
  toolbarPos: { scaleX?: number; scaleY?: number; isVertical: boolean; theme: string };
}

/** The stored object: the preferences as JSON text, under their version. */
export interface PreferencesObject {
  'IDPConfig_V1.1'?: string;
}

/** The bar's stored position. Without `x` and `y` it is in its default place. */
export interface StoredPosition {
  x: number | undefined;
  y: number | undefined;
  vertical: boolean;
}

const alpha: Readonly<Record<Ink, number>> = { pen: 0xff, pencil: 0xff, highlighter: 0x80 };

const defaultSizes = { pen: BrushSize.xs, pencil: BrushSize.xs, highlighter: BrushSize.md, eraser: BrushSize.lg };

type Encoded = Pick<AnnotateState, 'color' | 'toolConfig'> & { controls: { theme: AnnotateTheme } };

export function encodeAnnotatePreferences(
  { color, toolConfig, controls }: Encoded,
  { x, y, vertical }: { x: number; y: number; vertical: boolean },
  screen: Size,
): AnnotatePreferences {
  const sizeOf = (tool: keyof typeof defaultSizes) => sizeToIndex(toolConfig[`${tool}Thickness`]);
  return {
    eraser: { eraserSizeIndex: sizeOf('eraser') },
    highlighter: { highlighterColors: entriesOf(color, 'highlighter'), highlighterSizeIndex: sizeOf('highlighter') },
    pen: { penColors: entriesOf(color, 'pen'), penSizeIndex: sizeOf('pen') },
    pencil: { pencilColors: entriesOf(color, 'pencil'), pencilSizeIndex: sizeOf('pencil') },
    toolbarPos: {
      ...(x > 0 && { scaleX: x / screen.width }),
      ...(y > 0 && { scaleY: y / screen.height }),
      isVertical: vertical,
      theme: controls.theme,
    },
  };
}

/** Reads preferences from any source. Missing and invalid fields get their defaults. */
export function readAnnotatePreferences(
  stored: PreferencesObject,
  current: ColorsState,
  screen: Size,
): { patch: AnnotatePatch; position: StoredPosition } {
  const record = parse(stored['IDPConfig_V1.1']);
  const { pen, pencil, highlighter, eraser, toolbarPos } = record;
  const hasPencil = Array.isArray(pencil?.pencilColors) && pencil.pencilSizeIndex !== undefined;
  return {
    patch: {
      theme: toolbarPos?.theme === 'light' ? 'light' : 'dark',
      color: {
        ...current,
        ...colorsOf('pen', pen?.penColors),
        ...colorsOf('highlighter', highlighter?.highlighterColors),
        ...(hasPencil && colorsOf('pencil', pencil.pencilColors)),
      },
      thickness: {
        pen: indexToSize('pen', pen?.penSizeIndex),
        highlighter: indexToSize('highlighter', highlighter?.highlighterSizeIndex),
        eraser: indexToSize('eraser', eraser?.eraserSizeIndex),
        ...(hasPencil && { pencil: indexToSize('pencil', pencil.pencilSizeIndex) }),
      },
    },
    position: positionOf(toolbarPos, screen),
  };
}

export function colorToInteger(color: string, alphaByte: number): number {
  if (!/^#[\da-f]{6}$/i.test(color)) return -1;
  // Bit operations return signed 32-bit integers.
  return (alphaByte << 24) | Number.parseInt(color.slice(1), 16);
}

export function integerToColor(value: unknown): string {
  if (typeof value !== 'number' || !Number.isInteger(value)) return '#FFFFFF';
  return `#${(value & 0xffffff).toString(16).padStart(6, '0').toUpperCase()}`;
}

function parse(text: string | undefined): Partial<AnnotatePreferences> {
  try {
    return (JSON.parse(text ?? '') as Partial<AnnotatePreferences> | null) ?? {};
  } catch {
    return {};
  }
}

function entriesOf(colors: ColorsState, ink: Ink): ColorEntry[] {
  return colorOptions.map((option, index) => ({
    color: colorToInteger(colors[`${ink}Color${option}`], alpha[ink]),
    selectedState: colors[`${ink}ColorSelectedIndex`] === option,
    index,
  }));
}

function colorsOf(ink: Ink, entries: unknown): Partial<ColorsState> {
  const list = Array.isArray(entries) ? (entries as (Partial<ColorEntry> | null)[]) : [];
  const slots = colorOptions.map((option) => {
    const entry = list[option - 1];
    return [`${ink}Color${option}`, entry ? integerToColor(entry.color) : defaultColors[`${ink}Color${option}`]];
  });
  const selected = list.length > 0 ? 1 + list.findIndex((entry) => entry?.selectedState === true) : ColorOption.first;
  return { ...Object.fromEntries(slots), [`${ink}ColorSelectedIndex`]: selected };
}

function sizeToIndex(size: ToolConfigurationState['penThickness']): number {
  const index = brushSizes.indexOf(size as BrushSize);
  return index < 0 ? brushSizes.length - 1 : index;
}

function indexToSize(tool: keyof typeof defaultSizes, index: unknown): BrushSize {
  return brushSizes[index as number] ?? defaultSizes[tool];
}

function positionOf(stored: Partial<AnnotatePreferences['toolbarPos']> | undefined, screen: Size): StoredPosition {
  const { scaleX, scaleY, isVertical } = stored ?? {};
  const isPlace = isScale(scaleX) && isScale(scaleY);
  return {
    x: isPlace ? scaleX * screen.width : undefined,
    y: isPlace ? scaleY * screen.height : undefined,
    vertical: isVertical === true,
  };
}

function isScale(value: unknown): value is number {
  return typeof value === 'number' && value >= 0 && value <= 1;
}
