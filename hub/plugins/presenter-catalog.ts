import type { WidgetTypeRecord } from '../stores/widget-records.ts';

/** Returns the catalog with the named types first, in that order. Throws for an unknown type. */
export function reorderPresenterCatalog(
  catalog: readonly WidgetTypeRecord[],
  orderedTypeNames: readonly string[],
): WidgetTypeRecord[] {
  const types = new Map(catalog.map((record) => [record.type, record]));
  const unknown = orderedTypeNames.find((name) => !types.has(name));
  if (unknown !== undefined) {
    throw new Error(
      `Cannot reorder presenter catalog: unknown widget type "${unknown}" (reorder permutes the existing catalog only and cannot introduce a type)`,
    );
  }
  return [...new Set([...orderedTypeNames, ...types.keys()])].map((name) => types.get(name) as WidgetTypeRecord);
}
