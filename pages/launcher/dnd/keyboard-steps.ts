import type { MenuContainers } from '../layout/menu-containers.ts';
import { DndZone, indexIn, isSwapMode, listOf, moveAcross, moveWithin, otherZone, zoneOf } from './zone-rules.ts';

export interface KeyboardMove {
  containers: MenuContainers;
  /** The tool that would be swapped with the lifted one. */
  swapTarget: string | undefined;
}

/** Moves a lifted tool by one step. The two zones form one row, with the Apps popup before the bar. */
export function stepKeyboardMove(
  containers: MenuContainers,
  lifted: string,
  step: number,
  swapTarget: string | undefined,
): KeyboardMove {
  const zone = zoneOf(containers, lifted);
  if (!zone || step === 0) return { containers, swapTarget };
  const target = otherZone(zone);
  const isOnBar = zone === DndZone.MENU_BAR;
  const length = listOf(containers, zone).length;
  const next = indexIn(containers, zone, lifted) + step;
  const leaves = isOnBar ? next < 0 : next >= length;
  if (leaves || (swapTarget !== undefined && isSwapMode(containers, zone))) {
    const entry = isOnBar ? listOf(containers, target).length : 0;
    return moveAcrossZones(containers, lifted, entry, step, swapTarget);
  }
  const stays = next < 0 || next >= length;
  return {
    containers: stays ? containers : moveWithin(containers, zone, next - step, next),
    swapTarget: undefined,
  };
}

/** Moves a tool to an index in the other zone. If it can't leave its own, selects the next tool there to swap with. */
export function moveAcrossZones(
  containers: MenuContainers,
  lifted: string,
  targetIndex: number,
  step: number,
  swapTarget: string | undefined,
): KeyboardMove {
  const zone = zoneOf(containers, lifted);
  if (!zone) return { containers, swapTarget };
  const target = otherZone(zone);
  const tools = listOf(containers, target);
  if (!isSwapMode(containers, zone) || tools.length === 0) {
    return { containers: moveAcross(containers, lifted, targetIndex), swapTarget: undefined };
  }
  const current = swapTarget === undefined ? -1 : indexIn(containers, target, swapTarget);
  const isBackAtOwnPlace =
    zone === DndZone.MENU_BAR ? step > 0 && current === tools.length - 1 : step < 0 && current === 0;
  if (current >= 0 && isBackAtOwnPlace) return { containers, swapTarget: undefined };
  const wanted = current < 0 ? targetIndex : current + step;
  return { containers, swapTarget: tools[Math.min(Math.max(wanted, 0), tools.length - 1)]?.id };
}
