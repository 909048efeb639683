import { middleOf, type Point, type Rect, type Size } from '#common';
import { fallbackNumber, type Insets, type WidgetInstance, type WidgetTypeRecord } from '#hub';

/** The size of widgets whose type has none. */
export const FALLBACK_SIZE: Size = { width: 400, height: 400 };

const newInstanceStep = 30;
const repositionStep = 50;

/** Returns the area for new widgets. It is never smaller than the widget itself. */
export function computeWorkArea(viewport: Size, insets: Insets, defaultSize: Size): Rect {
  return {
    x: 0,
    y: 0,
    width: Math.max(viewport.width - insets.left - insets.right, defaultSize.width),
    height: Math.max(viewport.height - insets.top - insets.bottom, defaultSize.height),
  };
}

export interface PlacementRequest {
  widget: Pick<WidgetTypeRecord, 'positionMode' | 'maximumInstances'>;
  siblingsOfType: readonly Pick<WidgetInstance, 'position' | 'size' | 'lastLoad'>[];
  allWidgets: readonly unknown[];
  workArea: Rect;
  defaultSize: Size;
  /** The widget beside which the new one is placed, as described by the page that opens it. */
  externalWidgetMetadata?: { position?: Partial<Point>; size?: Partial<Size> };
}

/**
 * Returns the position for a new widget's record: beside the last one of its type, or in columns. The first one is
 * centred. The real windows of the suite are placed by `firstPlace` in `main/windows/widgets`.
 */
export function resolveNewInstancePlacement(request: PlacementRequest): { position: Point; size?: Size } {
  const { widget, siblingsOfType, workArea, defaultSize, externalWidgetMetadata: opener } = request;
  if (widget.positionMode === 'minimal-overlap') return { position: columnPlace(request), size: defaultSize };

  const [first, ...others] = siblingsOfType;
  if (!first) return { position: notNegative(middleOf(workArea, defaultSize)) };
  const last = others.reduce((newest, one) => ((one.lastLoad ?? 0) > (newest.lastLoad ?? 0) ? one : newest), first);
  const size = {
    width: fallbackNumber(opener?.size?.width, last.size?.width, defaultSize.width),
    height: fallbackNumber(opener?.size?.height, last.size?.height, defaultSize.height),
  };
  const next = {
    x: fallbackNumber(opener?.position?.x, last.position?.x, 0) + newInstanceStep,
    y: fallbackNumber(opener?.position?.y, last.position?.y, 0) + newInstanceStep,
  };
  const centre = middleOf(workArea, size);
  return {
    position: notNegative({
      x: next.x + size.width > workArea.width ? centre.x : next.x,
      y: next.y + size.height > workArea.height ? centre.y : next.y,
    }),
    size,
  };
}

/** Returns the last position and size of a type, for its first widget. */
export function resolveRememberedGeometry({
  widget,
  firstOfType,
  computed,
  defaultSize,
}: {
  widget: Pick<WidgetTypeRecord, 'positionMode' | 'position' | 'size'>;
  firstOfType: boolean;
  computed: { position: Point; size?: Size };
  defaultSize: Size;
}): { position: Point; size: Size } {
  const remembers = firstOfType && (widget.positionMode ?? 'remember-last') === 'remember-last';
  return {
    position: (remembers && widget.position) || computed.position,
    size: (remembers && widget.size) || computed.size || defaultSize,
  };
}

export interface PlacedWindow {
  instanceId: string;
  type?: string;
  lastLoad?: number;
  bounds: Size;
  defaultSize?: Partial<Size>;
}

/**
 * Arranges windows in a cascade over the work area, by type and age. The cascade starts again in the middle before it
 * would cross the edge.
 */
export function computeRepositionTargets(
  windows: readonly PlacedWindow[],
  workArea: Rect,
): { instanceId: string; x: number; y: number }[] {
  const ordered = [...windows].sort(
    (one, other) =>
      (one.type ?? 'default').localeCompare(other.type ?? 'default') || (one.lastLoad ?? 0) - (other.lastLoad ?? 0),
  );
  let next = middleOf(workArea, ordered[0]?.bounds ?? FALLBACK_SIZE);
  return ordered.map(({ instanceId, bounds, defaultSize }) => {
    const target = { instanceId, ...next };
    const size = {
      width: defaultSize?.width ?? bounds.width ?? 400,
      height: defaultSize?.height ?? bounds.height ?? 300,
    };
    next = { x: next.x + repositionStep, y: next.y + repositionStep };
    const passes =
      next.x + size.width > workArea.x + workArea.width || next.y + size.height > workArea.y + workArea.height;
    if (passes) next = middleOf(workArea, size);
    return target;
  });
}

function columnPlace({ widget, allWidgets, workArea, defaultSize }: PlacementRequest): Point {
  const columns = Math.trunc(workArea.width / defaultSize.width);
  const slots = Math.min(widget.maximumInstances ?? columns, columns);
  const width = workArea.width / slots;
  return notNegative({
    x: (allWidgets.length % slots) * width + width / 2 - defaultSize.width / 2,
    y: (workArea.height - defaultSize.height - 60) / 2,
  });
}

function notNegative({ x, y }: Point): Point {
  return { x: Math.max(Math.round(x), 0), y: Math.max(Math.round(y), 0) };
}
