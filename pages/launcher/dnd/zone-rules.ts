import { MAX_MENU_BAR_TOOLS, type MenuContainers, type ToolEntry } from '../layout/menu-containers.ts';

/** The two zones that can contain a tool. */
export const DndZone = { MENU_BAR: 'menu-bar', APPS_MENU: 'apps-menu' } as const;
export type DndZone = (typeof DndZone)[keyof typeof DndZone];

export const DropTarget = {
  MENU_BAR: 'menu-bar-dnd-container',
  APPS_MENU: 'apps-menu-dnd-container',
  /** The place after the last tool of the Apps popup. */
  APPEND: 'apps-menu-append-drop',
  /** The Apps button, which opens the popup when a dragged tool rests on it. */
  APPS_ICON: 'apps-icon-drop',
} as const;

const listOfZone = { 'menu-bar': 'menuBar', 'apps-menu': 'appsMenu' } as const;

const zoneOfTarget: Readonly<Record<string, DndZone>> = {
  [DropTarget.MENU_BAR]: DndZone.MENU_BAR,
  [DropTarget.APPS_MENU]: DndZone.APPS_MENU,
  [DropTarget.APPEND]: DndZone.APPS_MENU,
};

export function listOf(containers: MenuContainers, zone: DndZone): readonly ToolEntry[] {
  return containers[listOfZone[zone]];
}

export function indexIn(containers: MenuContainers, zone: DndZone, id: string): number {
  return listOf(containers, zone).findIndex((tool) => tool.id === id);
}

/** Returns the zone of a drop target or tool; undefined for the Apps button. */
export function zoneOf(containers: MenuContainers, id: string): DndZone | undefined {
  return (
    zoneOfTarget[id] ?? Object.values(DndZone).find((zone) => listOf(containers, zone).some((tool) => tool.id === id))
  );
}

export function otherZone(zone: DndZone): DndZone {
  return zone === DndZone.MENU_BAR ? DndZone.APPS_MENU : DndZone.MENU_BAR;
}

/** Whether a tool can leave this zone only by swapping with one from the other zone. */
export function isSwapMode({ menuBar, appsMenu }: MenuContainers, zone: DndZone): boolean {
  if (zone === DndZone.MENU_BAR) return menuBar.length <= 1;
  return menuBar.length >= MAX_MENU_BAR_TOOLS || appsMenu.length <= 1;
}

/** Moves a tool within its zone. */
export function moveWithin(containers: MenuContainers, zone: DndZone, from: number, to: number): MenuContainers {
  const list = [...listOf(containers, zone)];
  list.splice(to, 0, ...list.splice(from, 1));
  return { ...containers, [listOfZone[zone]]: list };
}

/** Moves a tool to the other zone. The index is limited to the length of its list. */
export function moveAcross(containers: MenuContainers, id: string, index: number): MenuContainers {
  const from = zoneOf(containers, id);
  const tool = from && listOf(containers, from).find((candidate) => candidate.id === id);
  if (!from || !tool) return containers;
  const to = otherZone(from);
  const target = [...listOf(containers, to)];
  target.splice(Math.min(Math.max(index, 0), target.length), 0, tool);
  return {
    ...containers,
    [listOfZone[from]]: listOf(containers, from).filter((candidate) => candidate !== tool),
    [listOfZone[to]]: target,
  };
}

/** Swaps two tools of different zones. Returns undefined for any other pair. */
export function swapTools(containers: MenuContainers, one: string, other: string): MenuContainers | undefined {
  const zones = [zoneOf(containers, one), zoneOf(containers, other)];
  if (!zones[0] || !zones[1] || zones[0] === zones[1]) return undefined;
  const find = (id: string) => [...containers.menuBar, ...containers.appsMenu].find((tool) => tool.id === id);
  const [first, second] = [find(one), find(other)];
  if (!first || !second) return undefined;
  const swapped = (tool: ToolEntry) => (tool === first ? second : tool === second ? first : tool);
  return { menuBar: containers.menuBar.map(swapped), appsMenu: containers.appsMenu.map(swapped) };
}
