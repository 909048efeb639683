import type { WidgetTypeRecord } from '../stores/widget-records.ts';

/** Fields that a saved catalog can't change: what a widget is, where it comes from and what it may do. */
const identityFields: readonly string[] = [
  'type',
  'host',
  'entry',
  'useSecureChannel',
  'capabilities',
  'providesServices',
  'alwaysOnTop',
  'transparent',
  'windowChrome',
  'stackingLayer',
  'canAddMoreOfType',
];

const customizationFields = ['group', 'disabled', 'position', 'size'] as const;

type SavedType = Partial<WidgetTypeRecord> | null | undefined;

/**
 * Merges a saved catalog into the built-in one. The saved order is kept: new built-in types come last, and saved types
 * that are no longer built in stay as hidden, disabled entries.
 */
export function mergeSavedCatalog(
  current: readonly WidgetTypeRecord[],
  saved: readonly SavedType[] = [],
): WidgetTypeRecord[] {
  const left = new Map(current.map((record) => [record.type, record]));
  const seen = new Set<string>();
  const merged: WidgetTypeRecord[] = [];
  for (const entry of saved) {
    if (typeof entry?.type !== 'string' || seen.has(entry.type)) continue;
    seen.add(entry.type);
    const builtIn = left.get(entry.type);
    left.delete(entry.type);
    merged.push(
      builtIn
        ? { ...builtIn, ...changeableFields(entry) }
        : { ...(entry as WidgetTypeRecord), canAddMoreOfType: false, disabled: true, group: 'hidden' },
    );
  }
  return [...merged, ...[...left.values()].map((record) => ({ ...record }))];
}

/** Returns only what the user has changed about a type. */
export function customizationOf(saved: SavedType): SavedType {
  if (!saved) return saved;
  const kept = ['type', ...customizationFields].filter((field) => field in saved);
  return Object.fromEntries(kept.map((field) => [field, saved[field as keyof WidgetTypeRecord]]));
}

/** Resolves relative addresses in the catalog against a base. */
export function resolveCatalogUrls(types: readonly WidgetTypeRecord[], baseUrl: string): WidgetTypeRecord[] {
  const base = baseUrl.endsWith('/') ? baseUrl : `${baseUrl}/`;
  const resolve = (value: string | undefined) =>
    !value || /^[a-z][a-z0-9+.-]*:/i.test(value) || !URL.canParse(value.replace(/^\/+/, ''), base)
      ? value
      : new URL(value.replace(/^\/+/, ''), base).href;
  return types.map((type) => ({
    ...type,
    entry: resolve(type.entry) ?? type.entry,
    icon: resolve(type.icon) ?? type.icon,
    ...(type.splashIcon !== undefined && { splashIcon: resolve(type.splashIcon) }),
  }));
}

function changeableFields(saved: Partial<WidgetTypeRecord>): Partial<WidgetTypeRecord> {
  return Object.fromEntries(
    Object.entries(saved).filter(([field, value]) => value !== undefined && !identityFields.includes(field)),
  );
}
