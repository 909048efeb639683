import type { HTMLAttributes, ReactNode } from 'react';

type RowAttributes = Omit<
  HTMLAttributes<HTMLDivElement>,
  'id' | 'role' | 'tabIndex' | 'className' | 'children' | 'onClick' | 'onKeyDown'
>;

/** An entry of the navigation. Other fields become attributes of its row. */
export interface NavItem extends RowAttributes {
  nodeId: string;
  label: string;
  /** Icon class or element. Shown only for top-level entries. */
  icon?: ReactNode;
  /** Passed to the selection callbacks. */
  path?: string;
  childNodes?: readonly NavItem[];
  disabled?: boolean;
  [data: `data-${string}`]: unknown;
}

const ROW_HEIGHT = 44;

/** Opens or closes an entry, and returns the open entries. At most one top-level entry is open. */
export function toggled(
  expanded: readonly string[],
  { nodeId, childNodes }: NavItem,
  top: readonly NavItem[],
): readonly string[] {
  if (!childNodes) return expanded;
  if (expanded.includes(nodeId)) return expanded.filter((id) => id !== nodeId);
  const isTop = (id: string) => top.some((item) => item.nodeId === id);
  return [nodeId, ...(isTop(nodeId) ? expanded.filter((id) => !isTop(id)) : expanded)];
}

/** Distance from the middle of an entry's row to the start of its line. */
export function lineOffset(depth: number): number {
  return depth === 0 ? 8.5 : 12;
}

/** Length of the line from an open entry to the middle of the last row below it. */
export function lineLength({ nodeId, childNodes }: NavItem, depth: number, expanded: readonly string[]): number {
  if (!expanded.includes(nodeId)) return 0;
  return Math.max(0, listHeight(childNodes, expanded) - lineOffset(depth));
}

function listHeight(items: readonly NavItem[] = [], expanded: readonly string[]): number {
  return items.reduce(
    (height, { nodeId, childNodes }) =>
      height + ROW_HEIGHT + (expanded.includes(nodeId) ? listHeight(childNodes, expanded) : 0),
    0,
  );
}

/** Searches level by level, so it finds the entry that is nearest to the top. */
export function findNavItem(items: readonly NavItem[], nodeId: string): NavItem | undefined {
  for (let level = items; level.length > 0; level = level.flatMap(({ childNodes = [] }) => childNodes)) {
    const found = level.find((item) => item.nodeId === nodeId);
    if (found) return found;
  }
}

export type NavAction = 'leave' | 'enter' | 'previous' | 'next' | 'first' | 'last' | 'select' | 'toggle';

interface Pressed {
  key: string;
  /** The entry is open and has rows below it. */
  isOpen: boolean;
  isOnArrow: boolean;
  useArrowKeys: boolean;
}

/** Returns the action of a key on a row. */
export function navAction({ key, isOpen, isOnArrow, useArrowKeys }: Pressed): NavAction | undefined {
  if (key === 'Escape') return 'leave';
  if (!useArrowKeys) return undefined;
  const actions: Readonly<Record<string, NavAction>> = {
    ArrowUp: 'previous',
    ArrowLeft: 'previous',
    ArrowDown: isOpen ? 'enter' : 'next',
    ArrowRight: isOpen ? 'enter' : 'next',
    Home: 'first',
    End: 'last',
    Enter: isOnArrow ? 'toggle' : 'select',
    ' ': 'toggle',
  };
  return actions[key];
}
