import { emptyContainers, idsOf, MAX_MENU_BAR_TOOLS, type MenuContainers, type ToolEntry } from './menu-containers.ts';
import type { MenuLayout } from './menu-layout-document.ts';

/** All available tools, and which of them start in the Apps popup. */
export interface ToolSet {
  tools: readonly ToolEntry[];
  appsMenuTools: ReadonlySet<string>;
}

/** Returns the default arrangement: the tools in their own order, in the list where each one starts. */
export function splitDefaultLayout({ tools, appsMenuTools }: ToolSet): MenuContainers {
  return {
    menuBar: tools.filter(({ id }) => !appsMenuTools.has(id)),
    appsMenu: tools.filter(({ id }) => appsMenuTools.has(id)),
  };
}

/**
 * Applies the teacher's stored arrangement. Ids of removed tools are ignored. If an id is stored twice, the first one
 * counts.
 */
export function applySavedMenuLayout(saved: MenuLayout, set: ToolSet): MenuContainers {
  const known = new Map<string, ToolEntry>(set.tools.map((tool) => [tool.id, tool]));
  const take = (id: string) => {
    const tool = known.get(id);
    known.delete(id);
    return tool ? [tool] : [];
  };
  return appendMissing(
    { menuBar: saved.menuBarToolIds.flatMap(take), appsMenu: saved.appsMenuToolIds.flatMap(take) },
    set,
  );
}

/** Keeps the current order after the set of tools has changed. */
export function reconcileMenuLayout(current: MenuContainers, set: ToolSet): MenuContainers {
  const saved = { menuBarToolIds: idsOf(current.menuBar), appsMenuToolIds: idsOf(current.appsMenu) };
  return applySavedMenuLayout({ ...saved, appsMenuPosition: '' }, set);
}

function sameOrder(one: MenuContainers, other: MenuContainers): boolean {
  const text = ({ menuBar, appsMenu }: MenuContainers) => `${idsOf(menuBar)}|${idsOf(appsMenu)}`;
  return text(one) === text(other);
}

function appendMissing(base: MenuContainers, set: ToolSet): MenuContainers {
  const placed = new Set([...base.menuBar, ...base.appsMenu].map(({ id }) => id));
  const missing = set.tools.filter(({ id }) => !placed.has(id));
  return appendWithOverflow(base, splitDefaultLayout({ ...set, tools: missing }), splitDefaultLayout(set).appsMenu);
}

/**
 * Adds new tools to the bar up to its maximum, and the others to the popup. Without a popup, all of them stay on the
 * bar.
 */
function appendWithOverflow(
  base: MenuContainers,
  added: MenuContainers,
  defaultAppsMenu: readonly ToolEntry[],
): MenuContainers {
  const free = Math.max(MAX_MENU_BAR_TOOLS - base.menuBar.length, 0);
  const withoutPopup = [base.appsMenu, added.appsMenu, defaultAppsMenu].every((list) => list.length === 0);
  const onBar = withoutPopup ? added.menuBar.length : free;
  return {
    menuBar: [...base.menuBar, ...added.menuBar.slice(0, onBar)],
    appsMenu: [...base.appsMenu, ...added.appsMenu, ...added.menuBar.slice(onBar)],
  };
}

export interface MenuOrder {
  order: MenuContainers;
  /** The stored layout on which the order is based. */
  applied: MenuLayout | undefined;
}

export const noOrder: MenuOrder = { order: emptyContainers, applied: undefined };

/** Returns the order after a change of the tools or the stored layout, or the same object if nothing changes. */
export function followLayout(current: MenuOrder, saved: MenuLayout | undefined, set: ToolSet): MenuOrder {
  const order = nextOrder(current, saved, set);
  return saved === current.applied && sameOrder(order, current.order) ? current : { order, applied: saved };
}

function nextOrder({ order, applied }: MenuOrder, saved: MenuLayout | undefined, set: ToolSet): MenuContainers {
  if (set.tools.length === 0) return emptyContainers;
  const isEmpty = order.menuBar.length === 0 && order.appsMenu.length === 0;
  if (saved && (saved !== applied || isEmpty)) return applySavedMenuLayout(saved, set);
  return isEmpty ? splitDefaultLayout(set) : reconcileMenuLayout(order, set);
}
