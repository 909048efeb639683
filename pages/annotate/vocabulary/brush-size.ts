import type { ValueOf } from '#common';
import type { SuiteMessageId } from '#i18n/suite';

/** The line widths of the tools, in the engine's unit. */
export const BrushSize = { xs: 2, sm: 4, md: 8, lg: 16 } as const;
export type BrushSize = ValueOf<typeof BrushSize>;
type BrushSizeKey = keyof typeof BrushSize;

interface Row {
  key: BrushSizeKey;
  /** The name in usage events. */
  name: string;
  /** The diameter of the dot for this size (pixels). */
  diameter: number;
  label: SuiteMessageId;
}

const rows: ReadonlyMap<number, Row> = new Map<BrushSize, Row>([
  [BrushSize.xs, { key: 'xs', name: 'xSmall', diameter: 4, label: 'controls.size.xs' }],
  [BrushSize.sm, { key: 'sm', name: 'Small', diameter: 8, label: 'controls.size.sm' }],
  [BrushSize.md, { key: 'md', name: 'Medium', diameter: 16, label: 'controls.size.md' }],
  [BrushSize.lg, { key: 'lg', name: 'large', diameter: 24, label: 'controls.size.lg' }],
]);

export const brushSizes = [...rows.keys()] as readonly BrushSize[];

export function toBrushSizeName(size: number): string {
  return rowOf(size).name;
}

export function brushIndicatorDiameter(size: number): number {
  return rows.get(size)?.diameter ?? 4;
}

/** Undefined for a width that isn't one of the sizes. */
export function brushSizeLabel(size: number): SuiteMessageId | undefined {
  return rows.get(size)?.label;
}

export function rowOf(size: number): Row {
  const row = rows.get(size);
  if (!row) throw new Error('Invalid BrushSize');
  return row;
}
