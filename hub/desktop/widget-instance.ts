/*
 * Builds the record that describes one opened widget, starting from its type's record and the
 * situation at that moment. The widgets already open are first narrowed to those of the same type,
 * which influence the placement, the remembered geometry and whether another instance may follow.
 * Explicit options beat the type's settings, and fixed defaults come last. Nothing is stored or
 * opened here: the caller gets a new object.
 */
import type { Size } from '#common';
import {
  addUrlSearchParams,
  composeWidgetUrl,
  deriveWidgetDomain,
  type Insets,
  type OpenerOptions,
  type WidgetInstance,
  type WidgetTypeRecord,
} from '#hub';
import { computeWorkArea, FALLBACK_SIZE, resolveNewInstancePlacement, resolveRememberedGeometry } from './placement.ts';

/** The circumstances in which a widget is opened. */
export interface OpeningMoment {
  /** Milliseconds since 1970. Also the number in the instance's id, unless the caller gives one. */
  now: number;
  locale: string;
  viewport: Size;
  bounds: Insets;
  widgets: readonly WidgetInstance[];
}

/** Creates the record of a new instance: a copy of its type's record with the instance's own fields. */
export function createWidgetInstance(
  type: WidgetTypeRecord,
  options: OpenerOptions,
  { now, locale, viewport, bounds, widgets }: OpeningMoment,
): WidgetInstance {
  const defaultSize = type.defaultSize ?? FALLBACK_SIZE;
  // Counted before the new instance exists, hence the "- 1" in `canAddMoreOfType`. With a maximum
  // of 3 and one sibling, 1 < 2 leaves room for another; with two siblings, 2 < 2 is false.
  const siblingsOfType = widgets.filter((widget) => widget.type === type.type);
  const placement = resolveNewInstancePlacement({
    widget: type,
    siblingsOfType,
    allWidgets: widgets,
    workArea: computeWorkArea(viewport, bounds, defaultSize),
    defaultSize,
    externalWidgetMetadata: options.widgetMetadata,
  });
  const showWindowMode = options.showWindowMode ?? type.showWindowMode ?? 'immediately';
  const hideSplashMode = options.hideSplashMode ?? type.hideSplashMode ?? 'on-load';
  // The type's record is spread first so that the fields below it win.
  return {
    ...type,
    instanceId: `${type.type}-${options.instanceId ?? now}`,
    locale,
    lastLoad: now,
    domain: deriveWidgetDomain(type),
    defaultSize,
    defaultPosition: placement.position,
    ...resolveRememberedGeometry({
      widget: type,
      firstOfType: siblingsOfType.length === 0,
      computed: placement,
      defaultSize,
    }),
    canAddMoreOfType: siblingsOfType.length < (type.maximumInstances ?? Number.POSITIVE_INFINITY) - 1,
    showWindowMode,
    hideSplashMode,
    showWindow: showWindowMode === 'immediately',
    showSplash: hideSplashMode !== 'immediately',
    bounds,
    allowMinimize: type.allowMinimize ?? true,
    allowMaximize: type.allowMaximize ?? true,
    allowFullscreen: type.allowFullscreen ?? true,
    allowDock: type.allowDock ?? true,
    dockedSide: type.isMaximized ? undefined : type.dockedSide,
    tags: options.tags,
    frameUrl: frameUrl(type, options.routeParams),
  };
}

function frameUrl(type: WidgetTypeRecord, routeParams: OpenerOptions['routeParams'] = {}): string {
  // Values become text, so `{ round: 2 }` yields the pair "round" and "2".
  const params = Object.entries(routeParams).map(([name, value]) => [name, String(value)]);
  const url = composeWidgetUrl(type);
  return params.length > 0 ? addUrlSearchParams(url, Object.fromEntries(params)) : url;
}
