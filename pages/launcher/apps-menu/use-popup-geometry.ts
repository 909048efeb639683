import { type RefObject, useLayoutEffect, useState } from 'react';
import type { Size } from '#common';
import { TILE_GAP } from '../dnd/tile-geometry.ts';

const PADDING = 12;

const UNMEASURED_ROW = 88;

/**
 * Returns the popup's size, which must be set explicitly to be animated, and the height of a row of tools. `key` must
 * change with anything else that changes the grid.
 */
export function usePopupSize(grid: RefObject<HTMLElement | null>, hasExtraRow: boolean, key: string) {
  const [measured, setMeasured] = useState<Size & { row: number }>();
  // biome-ignore lint/correctness/useExhaustiveDependencies: `key` stands for a change of the grid
  useLayoutEffect(() => {
    const element = grid.current;
    if (!element) return;
    const measure = () => {
      const { offsetWidth: width, offsetHeight: height } = element;
      const row = element.querySelector<HTMLElement>('.AppsMenuItem')?.offsetHeight || UNMEASURED_ROW;
      setMeasured({ width, height, row });
    };
    measure();
    const observer = new ResizeObserver(measure);
    observer.observe(element);
    return () => observer.disconnect();
  }, [grid, key]);
  const rowHeight = measured?.row ?? UNMEASURED_ROW;
  const size = measured && {
    width: Math.ceil(measured.width + 2 * PADDING),
    height: Math.ceil(measured.height + 2 * PADDING + (hasExtraRow ? rowHeight + TILE_GAP : 0)),
  };
  return { size, rowHeight };
}

/** Keeps the popup above its button by passing the button's position to the stylesheet. */
export function useAnchor(anchor: RefObject<HTMLElement | null>, isDragging: boolean, key: string): void {
  // biome-ignore lint/correctness/useExhaustiveDependencies: `key` stands for a change of the popup's size
  useLayoutEffect(() => {
    const { style } = document.documentElement;
    const place = () => {
      const rect = anchor.current?.getBoundingClientRect();
      if (rect) style.setProperty('--apps-menu-anchor-x', `${rect.left + rect.width / 2}px`);
      else style.removeProperty('--apps-menu-anchor-x');
    };
    let frame = 0;
    const follow = () => {
      place();
      frame = requestAnimationFrame(follow);
    };
    if (isDragging) follow();
    else place();
    const observer = new ResizeObserver(place);
    if (anchor.current) observer.observe(anchor.current);
    addEventListener('resize', place);
    return () => {
      cancelAnimationFrame(frame);
      observer.disconnect();
      removeEventListener('resize', place);
    };
  }, [anchor, isDragging, key]);
}
