/*
 * Measures the open settings dialog and measures again when it or the page changes size.
 */
import { useLayoutEffect, useState } from 'react';
import type { Rect } from '#common';

/** The area that the open settings cover on the screen. */
export function useSettingsArea(isOpen: boolean): Rect | null {
  const [area, setArea] = useState<Rect | null>(null);
  useLayoutEffect(() => {
    if (!isOpen) return;
    // The dialog must already be in the document when `isOpen` becomes true.
    const dialog = document.querySelector('.widget-settings-dialog')!;
    const measure = () => {
      const { x, y, width, height } = dialog.getBoundingClientRect();
      setArea({ x, y, width, height });
    };
    // An observer also reports once when it starts to observe, which gives the first measurement.
    const observer = new ResizeObserver(measure);
    for (const element of [dialog, document.documentElement]) observer.observe(element);
    return () => {
      observer.disconnect();
      setArea(null);
    };
  }, [isOpen]);
  return area;
}
