import type { WidgetInstance } from './widget-records.ts';

const overlayBase = 9000;

type Layered = Pick<WidgetInstance, 'instanceId' | 'stackingLayer' | 'alwaysOnTop' | 'zIndexOffset'>;

/**
 * Returns the stacking order after an instance was raised to the top of its layer: ordinary widgets from 1 up, those
 * that stay on top directly above them, overlays above all.
 */
export function computeLayerOffsets(instances: readonly Layered[], raisedId: string): Map<string, number> {
  const ordered = [...instances].sort(
    (one, other) =>
      Number(one.instanceId === raisedId) - Number(other.instanceId === raisedId) ||
      (one.zIndexOffset ?? 0) - (other.zIndexOffset ?? 0),
  );
  const normal = instances.filter((instance) => layerOf(instance) === 0).length;
  const next = [0, normal, overlayBase];
  return new Map(
    ordered.map((instance) => {
      const layer = layerOf(instance);
      next[layer] = next[layer]! + 1;
      return [instance.instanceId, next[layer]];
    }),
  );
}

function layerOf({ stackingLayer, alwaysOnTop }: Layered): 0 | 1 | 2 {
  if (stackingLayer === 'overlay') return 2;
  return alwaysOnTop === true ? 1 : 0;
}
