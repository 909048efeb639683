/*
 * Shows the popup with the tools that aren't on the bar and makes it a drop area. The tools come
 * from the drag-and-drop context, so their order can differ from the stored one during a drag.
 * Their number decides the columns and is part of the keys that make the hooks measure the grid
 * and place the popup again. The size is set inline, and once a change of it has been animated,
 * the drop targets are measured again.
 */
import { useDndContext, useDroppable } from '@dnd-kit/core';
import { rectSortingStrategy, SortableContext } from '@dnd-kit/sortable';
import { type CSSProperties, type RefObject, type SyntheticEvent, useEffect, useRef } from 'react';
import { isToolId, Tool } from '#common';
import { classes } from '#design';
import { appActions, MenuNavigationMode, useAppStore } from '../../store/index.ts';
import { useMenuDnd } from '../dnd/menu-dnd-context.ts';
import { SortableMenuItem } from '../dnd/sortable-menu-item.tsx';
import { appendZone, appendZoneRect, columnsFor } from '../dnd/tile-geometry.ts';
import { DndZone, DropTarget } from '../dnd/zone-rules.ts';
import { idsOf } from '../layout/menu-containers.ts';
import { AppsMenuItem } from './apps-menu-item.tsx';
import { useAnchor, usePopupSize } from './use-popup-geometry.ts';

interface AppsMenuProps {
  /**
   * The Apps button. If it is 60 pixels wide and starts at 100, `--apps-menu-anchor-x` becomes
   * 130px, its centre; without an element the variable is removed.
   */
  anchor: RefObject<HTMLElement | null>;
  transitionsEnabled: boolean;
  onMouseEnter: () => void;
  onMouseLeave: () => void;
  /** The teacher has pressed outside the popup, so the whole menu closes. */
  onPressOutside: () => void;
}

/** The popup above the Apps button, with the tools that aren't on the bar. */
export function AppsMenu({ anchor, transitionsEnabled, onMouseEnter, onMouseLeave, onPressOutside }: AppsMenuProps) {
  const { containers, activeId, keyboardLiftedId, sortableRenderVersionById } = useMenuDnd();
  const { menuNavigationMode, isCorvelaInstalled } = useAppStore(({ menu }) => menu);
  // Entries whose id isn't a tool are left out here, so the count used for the columns and the
  // append zone matches what is drawn.
  const tools = containers.appsMenu.filter(({ id }) => isToolId(id));
  const isDraggedInside = tools.some(({ id }) => id === activeId);
  const append = activeId === undefined ? noAppendZone : appendZone(tools.length, isDraggedInside);
  const columns = columnsFor(tools.length);
  const popup = useRef<HTMLDivElement>(null);
  // The grid is measured instead of the popup, because the popup's own size is set from the
  // result.
  const grid = useRef<HTMLDivElement>(null);
  // Called before the popup is measured: after that, changes of its position are animated.
  useAnchor(anchor, activeId !== undefined, `${columns} ${tools.length} ${append.ownRow}`);
  // A grid of 300 by 184 pixels gives a popup of 324 by 208, with 12 pixels of padding on each
  // side. An own row for the append zone adds `rowHeight` and a gap. `ownRow` isn't in the key,
  // because it is added to the last measurement without a new one.
  const { size, rowHeight } = usePopupSize(grid, append.ownRow, `${columns} ${tools.length}`);
  const container = useDroppable({ id: DropTarget.APPS_MENU, data: { type: 'container', zone: DndZone.APPS_MENU } });

  const { measureDroppableContainers } = useDndContext();
  /** Measures the drop targets again after the tools' animation has ended. */
  const onRest = ({ target, currentTarget }: SyntheticEvent) => {
    // Animation and transition ends bubble up from the tools, so only the popup's own count. To
    // dnd-kit an empty list means all drop targets, not none.
    if (target === currentTarget) measureDroppableContainers([]);
  };

  // Only when the popup opens, because a tool that is being moved keeps the focus.
  const openedBy = useRef({ menuNavigationMode, isLifted: keyboardLiftedId !== undefined });
  // `openedBy` keeps the values of the first render, so a later lift or change of mode doesn't
  // move the focus.
  useEffect(() => {
    if (openedBy.current.isLifted) return;
    // The popup takes the focus even when it was opened with the pointer, so that Escape reaches
    // its `onKeyUp`.
    popup.current?.focus();
    if (openedBy.current.menuNavigationMode !== MenuNavigationMode.Keyboard) return;
    // The first tool gets the focus one frame later, unless the popup is gone by then.
    const frame = requestAnimationFrame(() => popup.current?.querySelector<HTMLElement>('[role="menuitem"]')?.focus());
    return () => cancelAnimationFrame(frame);
  }, []);

  const isWarning = (tool: Tool) => tool === Tool.AppCorvela && !isCorvelaInstalled;
  // A higher render version changes a tool's key, so React mounts that item anew instead of
  // updating it.
  return (
    <>
      {/* biome-ignore lint/a11y/noStaticElementInteractions: it only tells whether the pointer is over the popup */}
      <div onMouseEnter={onMouseEnter} onMouseLeave={onMouseLeave}>
        <div
          ref={(element) => {
            // One element serves both the focus handling and dnd-kit. React also calls this with
            // null on removal, which clears both.
            popup.current = element;
            container.setNodeRef(element);
          }}
          id="apps-menu"
          data-testid="apps-menu"
          className={classes('Popup AppsMenuPopup', !transitionsEnabled && 'still')}
          role="menu"
          tabIndex={-1}
          style={{ '--apps-menu-columns': columns, ...size } as CSSProperties}
          onAnimationEnd={onRest}
          onTransitionEnd={onRest}
          onKeyUp={({ key }) => {
            if (key !== 'Escape') return;
            // `MainMenu` reads this mode after the popup has closed and gives the focus back to
            // the Apps button only if it is `Keyboard`.
            appActions.menu.setMenuNavigationMode(MenuNavigationMode.Keyboard);
            appActions.menu.setShowAppsMenu(false);
          }}
        >
          <div ref={grid} className="AppsMenuGrid">
            <SortableContext items={idsOf(tools)} strategy={rectSortingStrategy}>
              {tools.map(({ id }, index) => (
                <SortableMenuItem
                  key={`${id} ${sortableRenderVersionById.get(id) ?? 0}`}
                  id={id}
                  zone={DndZone.APPS_MENU}
                  index={index}
                  transitionsEnabled={transitionsEnabled}
                  swapPreviewContent={
                    keyboardLiftedId && (
                      <AppsMenuItem
                        isPreview
                        tool={keyboardLiftedId as Tool}
                        isWarning={isWarning(keyboardLiftedId as Tool)}
                      />
                    )
                  }
                >
                  <AppsMenuItem tool={id} isWarning={isWarning(id)} />
                </SortableMenuItem>
              ))}
            </SortableContext>
            {append.shown && <AppendDropZone tools={tools.length} rowHeight={rowHeight} />}
          </div>
        </div>
      </div>
      <div className="Background" role="none" onPointerDown={onPressOutside} />
    </>
  );
}

const noAppendZone = { shown: false, ownRow: false };

function AppendDropZone({ tools, rowHeight }: { tools: number; rowHeight: number }) {
  const { setNodeRef } = useDroppable({
    id: DropTarget.APPEND,
    data: { type: 'append-drop', zone: DndZone.APPS_MENU },
  });
  // The place is calculated from the number of tools and the measured row height, so the zone
  // moves along when either changes. `insetInlineStart` mirrors it in right-to-left layouts.
  const { x, y, width, height } = appendZoneRect(tools, rowHeight);
  return (
    <div
      ref={setNodeRef}
      className="AppsMenuAppendDropZone"
      data-testid={DropTarget.APPEND}
      style={{ insetInlineStart: x, top: y, width, height }}
    />
  );
}
