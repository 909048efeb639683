import { appendEntryQueryAndHash, isAbsoluteUrl, type Query, resolveWidgetEntry } from './addresses.ts';
import {
  type BuiltInWidgetManifest,
  coinCounter,
  dice,
  revealer,
  spotlight,
  type WidgetTypeEntry,
  widgetSettingsPersistCapability,
} from './widget-manifests.ts';

export interface WidgetEntryOverrides extends Partial<WidgetTypeEntry> {
  entryQuery?: Query;
  entryHash?: string;
}

export type ComposeWidgetEntry = (manifest: BuiltInWidgetManifest, overrides?: WidgetEntryOverrides) => WidgetTypeEntry;

/** Returns a function that converts a widget's manifest to the hub's catalog entry, with addresses below a base. */
export function createComposeWidgetEntry({ widgetsBaseUrl = 'widgets' } = {}): ComposeWidgetEntry {
  return (manifest, { entryQuery, entryHash, ...overrides } = {}) => {
    const { provenance, capabilities, ...fields } = manifest;
    const inFolder = (path: string) => resolveWidgetEntry(path, widgetsBaseUrl, provenance.bundle);
    warnWidgetEntryOverride(manifest, `${inFolder('')}/`, { entryQuery, entryHash, ...overrides });
    return {
      ...fields,
      ...(capabilities && { capabilities: [...capabilities] }),
      icon: inFolder(fields.icon),
      ...(fields.splashIcon !== undefined && { splashIcon: inFolder(fields.splashIcon) }),
      ...overrides,
      entry: appendEntryQueryAndHash(entryBase(fields.entry, overrides.entry, inFolder), entryQuery, entryHash),
    };
  };
}

export const composeWidgetEntry = /* @__PURE__ */ createComposeWidgetEntry();

/**
 * The widgets that ship with the suite, as entries for the hub's catalog. Marked as pure, like their manifests, so that
 * scripts which don't use them leave them out.
 */
export const BUILT_IN_WIDGET_TYPES: readonly WidgetTypeEntry[] = [
  /* @__PURE__ */ composeWidgetEntry(coinCounter, { alwaysOnTop: true, maximumInstances: 2 }),
  /* @__PURE__ */ composeWidgetEntry(dice, { alwaysOnTop: true, maximumInstances: 2 }),
  /* @__PURE__ */ composeWidgetEntry(spotlight, { capabilities: [widgetSettingsPersistCapability] }),
  /* @__PURE__ */ composeWidgetEntry(revealer, { capabilities: [widgetSettingsPersistCapability] }),
];

/** Prefix for a widget type's settings channel. */
export const WIDGET_SETTINGS_KEY_PREFIX = 'widget-settings:';

/** The prefix of earlier versions. It is still read. */
export const WIDGET_SETTINGS_PERSIST_KEY_PREFIX = 'widget-settings-persist:';

/** Earlier type names under which settings may be stored. */
export const LEGACY_WIDGET_TYPE_NAMES: Readonly<Record<string, string>> = {
  'coin-counter': 'widget-coin-counter',
  dice: 'widget-dice',
};

function entryBase(own: string, override: string | undefined, inFolder: (path: string) => string): string {
  if (override === undefined) return inFolder(own);
  return isRelative(override) ? inFolder(override) : override;
}

function isRelative(path: string): boolean {
  return !isAbsoluteUrl(path) && !path.startsWith('/');
}

function warnWidgetEntryOverride(manifest: BuiltInWidgetManifest, folder: string, given: WidgetEntryOverrides): void {
  const { entry, entryHash, entryQuery } = given;
  const warn = (text: string) => console.warn(`[widget-hub-imports] composeWidgetEntry(${manifest.type}): ${text}`);
  if (entry === '') {
    warn(
      "the entry override is an empty string, which resolves to the widget's folder with no page. Omit the override to keep the manifest entry, or name a page in the folder.",
    );
  } else if (entry !== undefined && isRelative(entry) && entry.startsWith(folder)) {
    warn(
      `the entry override "${entry}" already starts with "${folder}" and will be resolved into that folder again. Pass the folder-relative page instead ("${entry.slice(folder.length)}").`,
    );
  }
  const ownHash = manifest.entry.indexOf('#');
  if (entryHash !== undefined && entry === undefined && ownHash >= 0) {
    warn(
      `entryHash replaces the entry's own hash route ("${manifest.entry.slice(ownHash)}"). Multi-surface bundles select their surface by this hash, so the widget may load a different surface.`,
    );
  }
  if (typeof entryQuery === 'string' && entryQuery.includes('#')) {
    warn(
      'entryQuery contains a "#". Everything from the "#" on will be treated as a hash fragment by the browser, not query params - pass the fragment via entryHash instead.',
    );
  }
}
