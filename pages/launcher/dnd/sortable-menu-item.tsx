import { type AnimateLayoutChanges, defaultAnimateLayoutChanges, useSortable } from '@dnd-kit/sortable';
import { CSS } from '@dnd-kit/utilities';
import { type CSSProperties, type ReactNode, useLayoutEffect, useState } from 'react';
import type { Tool } from '#common';
import { type MenuDndState, useMenuDnd } from './menu-dnd-context.ts';
import { TILE_WIDTH } from './tile-geometry.ts';
import type { DndZone } from './zone-rules.ts';

interface SortableMenuItemProps {
  id: Tool;
  zone: DndZone;
  index: number;
  transitionsEnabled: boolean;
  /** The lifted tool, as a preview in this one's place. */
  swapPreviewContent?: ReactNode;
  additionalTransition?: string;
  width?: number;
  overflow?: CSSProperties['overflow'];
  children: ReactNode;
}

/** A tool that can be dragged. Its attributes describe its part in the current move, for the stylesheet. */
export function SortableMenuItem(props: SortableMenuItemProps) {
  const { id, zone, index, transitionsEnabled, swapPreviewContent, additionalTransition, width, overflow } = props;
  const flags = moveFlags(useMenuDnd(), id);
  const sortable = useSortable({ id, data: { type: 'item', zone }, animateLayoutChanges: alwaysGlides });
  const transitions = [sortable.transition, additionalTransition].filter(Boolean).join(', ');
  return (
    <div
      ref={sortable.setNodeRef}
      {...sortable.listeners}
      className="SortableMenuItem"
      data-dnd-item-id={id}
      data-dnd-index={index}
      data-dnd-keyboard-lifted={flags.isKeyboardLifted || undefined}
      data-dnd-swap-ghost={flags.isSwapGhost || undefined}
      data-dnd-keyboard-swap-ghost={flags.isKeyboardSwapGhost || undefined}
      data-dnd-replace-target={flags.isSwapTarget || undefined}
      data-dnd-swap-preview-target={(flags.isSwapTarget && swapPreviewContent !== undefined) || undefined}
      style={{
        transform: CSS.Transform.toString(sortable.transform),
        transition: transitionsEnabled ? transitions : 'none',
        opacity: flags.isSwapGhost ? 0.35 : flags.isGhost || sortable.isDragging ? 0 : 1,
        width,
        overflow,
      }}
    >
      {props.children}
      {flags.isSwapTarget && swapPreviewContent !== undefined && (
        <div className="dnd-keyboard-swap-overlay" aria-hidden inert>
          {swapPreviewContent}
        </div>
      )}
    </div>
  );
}

/** A tool on the bar. One that is dragged in from the popup grows to its full width. */
export function MenuBarSortableItem({
  isProjectedGhost,
  ...props
}: SortableMenuItemProps & { isProjectedGhost: boolean }) {
  const [hasGrown, setGrown] = useState(false);
  const grows = isProjectedGhost && props.transitionsEnabled && !prefersReducedMotion();
  useLayoutEffect(() => {
    if (!grows) return;
    const frame = requestAnimationFrame(() => setGrown(true));
    return () => {
      cancelAnimationFrame(frame);
      setGrown(false);
    };
  }, [grows]);
  const growth = { width: hasGrown ? TILE_WIDTH : 0, overflow: 'hidden', additionalTransition: 'width 180ms ease' };
  return <SortableMenuItem {...props} {...(grows && growth)} />;
}

/** Also animates tools after keyboard moves. */
const alwaysGlides: AnimateLayoutChanges = (args) => defaultAnimateLayoutChanges({ ...args, wasDragging: true });

function moveFlags({ activeId, keyboardLiftedId, swapTargetId, isSwapMode }: MenuDndState, id: string) {
  const isLifted = keyboardLiftedId === id;
  const isKeyboardSwapGhost = isLifted && swapTargetId !== undefined;
  return {
    isGhost: activeId === id,
    isKeyboardLifted: isLifted && swapTargetId === undefined,
    isSwapGhost: (activeId === id && isSwapMode) || isKeyboardSwapGhost,
    isKeyboardSwapGhost,
    isSwapTarget: swapTargetId === id,
  };
}

function prefersReducedMotion(): boolean {
  return matchMedia('(prefers-reduced-motion: reduce)').matches;
}
