/*
 * Renders the entries as a tree of collapsible branches and holds its state: which entries are
 * open and which one is selected. Entries and Branch call each other, one level deeper each time,
 * and hand the same context down to the rows. Rows report what the user wants through `act`, which
 * changes the state or moves the focus. The focus isn't kept in state but read from the document,
 * so the ids of rows and branches must be unique in the page.
 */
import styled from '@emotion/styled';
import Collapse from '@mui/material/Collapse';
import { type HTMLAttributes, useRef } from 'react';
import { classes, useId } from '#design';
import { LastDot } from './nav-dot.tsx';
import { type NavContext, TavloNavItem } from './nav-row.tsx';
import { lineLength, type NavAction, type NavItem, toggled } from './nav-tree.ts';
import { useResettableState } from './use-resettable-state.ts';

export interface TavloNavProps extends Omit<HTMLAttributes<HTMLDivElement>, 'id' | 'children' | 'aria-current'> {
  navItems: readonly NavItem[];
  defaultExpanded?: readonly string[];
  /** By default the first entry. */
  defaultSelected?: string;
  /** Return true to prevent the selection. */
  onBeforeSelection?: (
    nodeId: string,
    path: string | undefined,
    label: string,
    childNodes?: readonly NavItem[],
  ) => unknown;
  isMobile?: boolean;
  /**
   * If false, keys other than Escape have no action.
   */
  useArrowKeys?: boolean;
  /** The `aria-current` of the selected row. */
  'aria-current'?: NavContext['current'];
}

/** The navigation tree of the portal's pages. */
export function TavloNav({
  navItems,
  defaultExpanded,
  defaultSelected,
  onBeforeSelection,
  isMobile = false,
  useArrowKeys = true,
  role = 'navigation',
  'aria-current': current = 'page',
  className,
  ...others
}: TavloNavProps) {
  const root = useRef<HTMLDivElement>(null);
  // If the default list is withdrawn later, the entries that are open at that moment stay open.
  const [expanded, setExpanded] = useResettableState<readonly string[]>(
    defaultExpanded,
    (now = []) => defaultExpanded ?? now,
  );
  // The key includes whether there are entries, so a list that arrives after the first render
  // still gets its first entry selected. Replacing one filled list with another keeps the
  // selection.
  const [selected, setSelected] = useResettableState<string>(
    [defaultSelected, navItems.length > 0],
    () => defaultSelected || (navItems[0]?.nodeId ?? ''),
  );
  const act = (action: NavAction, item: NavItem, row: HTMLElement) => {
    const { nodeId, path, label, childNodes } = item;
    if (action === 'toggle') {
      setExpanded(toggled(expanded, item, navItems));
    } else if (action === 'select') {
      // A truthy answer prevents the selection, and so does a promise, because it isn't awaited.
      if (!onBeforeSelection?.(nodeId, path, label, childNodes)) setSelected(nodeId);
    } else if (action === 'leave') {
      // Escape closes the whole top-level entry, however deep the row is. Open entries inside it
      // stay in the list and show again when it reopens. The focus moves to the top-level row, as
      // the focused one may be about to disappear.
      const top = navItems.find((each) => holds(each, nodeId));
      setExpanded(expanded.filter((id) => id !== top?.nodeId));
      if (top) document.getElementById(top.nodeId)?.focus();
    } else {
      moveFocus(action, row, root.current!);
    }
  };
  const context = { expanded, selected, current, isMobile, useArrowKeys, act };
  return (
    <Tree {...others} ref={root} id={useId()} role={role} className={classes('Tavlo-verticalNav-root', className)}>
      <Entries {...context} items={navItems} depth={0} />
    </Tree>
  );
}

function Entries({ items, depth, ...context }: NavContext & { items: readonly NavItem[]; depth: number }) {
  return items.map((item) => {
    const row = <TavloNavItem key={item.nodeId} {...context} item={item} depth={depth} />;
    // An empty list counts as children here, so such an entry gets a wrapper and a branch too.
    return item.childNodes ? (
      <div key={item.nodeId} id={`${item.nodeId}-listItem`}>
        {row}
        <Branch {...context} item={item} childNodes={item.childNodes} depth={depth} />
      </div>
    ) : (
      row
    );
  });
}

interface BranchProps extends NavContext {
  item: NavItem;
  childNodes: readonly NavItem[];
  depth: number;
}

function Branch({ item, childNodes, depth, ...context }: BranchProps) {
  const { expanded } = context;
  // The dot depends on this as well as on the last child, so it goes as soon as closing starts,
  // while Collapse still shows the rows. With two children at depth 0, the last open with one
  // child, the line is 3 × 44 − 8.5 = 123.5 long and the dot's top is 123.5 − 15 − 2.5 = 106.
  const isExpanded = expanded.includes(item.nodeId);
  const last = childNodes.at(-1);
  return (
    <Collapse in={isExpanded} timeout="auto" unmountOnExit className="TavloNav-list-group">
      <nav id={`${item.nodeId}${BRANCH}`} aria-label={item.label}>
        <Entries {...context} items={childNodes} depth={depth + 1} />
        {isExpanded && last && expanded.includes(last.nodeId) && (
          <LastDot
            style={{
              insetInlineStart: 24 * (depth + 1) - 2,
              top: lineLength(item, depth, expanded) - (depth === 0 ? 15 : 12) - 2.5,
            }}
          />
        )}
      </nav>
    </Collapse>
  );
}

/**
 * Links a row to its branch: the branch's id is the row's id plus this ending. `moveFocus` also
 * recognises branches by it, so no `nodeId` may end this way.
 */
const BRANCH = '-submenu';

function holds({ nodeId, childNodes = [] }: NavItem, wanted: string): boolean {
  return nodeId === wanted || childNodes.some((child) => holds(child, wanted));
}

type FocusMove = Exclude<NavAction, 'toggle' | 'select' | 'leave'>;

/** Moves the focus between the rows of one branch. */
function moveFocus(move: FocusMove, row: HTMLElement, root: HTMLElement): void {
  // A top-level row lies in no branch, so the root serves as its list.
  const list = row.closest<HTMLElement>(`[id$="${BRANCH}"]`) ?? root;
  // Stops include arrows and the rows of open branches further down, in document order. `rows`
  // keeps just the rows that belong directly to this list, for Home and End.
  const stops = [...list.querySelectorAll<HTMLElement>('[tabindex="0"]')];
  const rows = stops.filter((stop) => stop.role === 'button' && (stop.closest(`[id$="${BRANCH}"]`) ?? root) === list);
  // This can be the arrow instead of the row. It is −1 if the focus is elsewhere, and the checks
  // below then keep `next` from jumping to the first stop.
  const at = stops.indexOf(document.activeElement as HTMLElement);
  const targets: Record<FocusMove, () => HTMLElement | null | undefined> = {
    enter: () => document.getElementById(row.id + BRANCH)?.querySelector<HTMLElement>('[tabindex="0"]'),
    previous: () => (at > 0 ? stops[at - 1] : undefined),
    next: () => (at >= 0 ? stops[at + 1] : undefined),
    first: () => rows[0],
    last: () => rows.at(-1),
  };
  // At either end there is no target, and the focus stays where it is.
  targets[move]()?.focus();
}

/**
 * Isolation keeps z-index values inside the tree from competing with the page. The positioned
 * `nav` makes absolute offsets inside a branch count from that branch.
 */
const Tree = styled.div({
  isolation: 'isolate',
  '& nav': { position: 'relative' },
});
