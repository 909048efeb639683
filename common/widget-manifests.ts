import type { Size } from './geometry.ts';

/** The hub's description of a widget type. */
export interface WidgetTypeEntry {
  type: string;
  name: string;
  /** The widget's page, relative to its folder until the entry is composed. */
  entry: string;
  icon: string;
  splashIcon?: string;
  defaultSize: Size;
  minSize?: Size;
  capabilities?: readonly string[];
  maximumInstances: number;
  transparent?: boolean;
  /** "none": no window frame. */
  windowChrome?: string;
  /** "preferred": the window covers its display. */
  fullscreen?: string;
  stackingLayer?: string;
  alwaysOnTop?: boolean;
  /** "immediately": the splash screen closes immediately, not when the widget reports that it has loaded. */
  hideSplashMode?: string;
  allowResize?: boolean;
}

export interface BuiltInWidgetManifest extends WidgetTypeEntry {
  provenance: {
    packageName: string;
    version: string;
    /** The widget's folder below the widgets' base address. */
    bundle: string;
    /** Bundles that widgets share. */
    vendor: readonly string[];
  };
}

/** The capability that stores a widget's synced stores for each signed-in user. */
export const widgetSettingsPersistCapability = 'synced-store.persist';

const threeDimensions = 'three';

const page = { entry: 'index.html', icon: 'icon.svg' };

const overlay = {
  defaultSize: { width: 800, height: 600 },
  capabilities: ['remotes.session', widgetSettingsPersistCapability],
  maximumInstances: 1,
  transparent: true,
  windowChrome: 'none',
  fullscreen: 'preferred',
  stackingLayer: 'overlay',
  alwaysOnTop: true,
  hideSplashMode: 'immediately',
  allowResize: false,
};

export const coinCounter: BuiltInWidgetManifest = /* @__PURE__ */ Object.freeze({
  type: 'coin-counter',
  name: 'Coin Counter',
  ...page,
  defaultSize: { width: 500, height: 510 },
  minSize: { width: 420, height: 440 },
  capabilities: [widgetSettingsPersistCapability],
  maximumInstances: 1,
  provenance: /* @__PURE__ */ provenance('coin-counter', [threeDimensions, 'intl-messageformat']),
});

export const dice: BuiltInWidgetManifest = /* @__PURE__ */ Object.freeze({
  type: 'dice',
  name: 'Dice',
  ...page,
  defaultSize: { width: 500, height: 510 },
  minSize: { width: 430, height: 360 },
  capabilities: [widgetSettingsPersistCapability],
  maximumInstances: 3,
  provenance: /* @__PURE__ */ provenance('dice', [threeDimensions]),
});

export const revealer: BuiltInWidgetManifest = /* @__PURE__ */ Object.freeze({
  type: 'revealer',
  name: 'Revealer',
  ...page,
  ...overlay,
  provenance: /* @__PURE__ */ provenance('revealer', []),
});

export const spotlight: BuiltInWidgetManifest = /* @__PURE__ */ Object.freeze({
  type: 'spotlight',
  name: 'Spotlight',
  ...page,
  ...overlay,
  provenance: /* @__PURE__ */ provenance('spotlight', []),
});

function provenance(bundle: string, vendor: readonly string[]): BuiltInWidgetManifest['provenance'] {
  return { packageName: `@quilvaneworld/widget-${bundle}`, version: '0.4.0', bundle, vendor };
}
