import { useEffect } from 'react';
import { tabbable } from 'tabbable';

/**
 * Makes the arrow keys move the focus as Tab does. On other pages the main process does this, but here the bar and the
 * colour areas use the arrow keys, too.
 */
export function useArrowNavigation(): void {
  useEffect(() => {
    const move = (event: KeyboardEvent) => {
      if (event.defaultPrevented || event.ctrlKey || event.altKey || event.metaKey) return;
      const step = steps()[event.key];
      const target = event.target as Element;
      if (!step || target.closest('input, textarea, [role="slider"], .ReactCrop')) return;
      const stops = tabbable(document.querySelector('[role="dialog"]') ?? document.body);
      const next = stops.indexOf(target as HTMLElement) + step;
      event.preventDefault();
      stops.at(next % stops.length)?.focus();
    };
    window.addEventListener('keydown', move);
    return () => window.removeEventListener('keydown', move);
  }, []);
}

function steps(): Readonly<Record<string, 1 | -1>> {
  const isMirrored = getComputedStyle(document.body).direction === 'rtl';
  return { ArrowUp: -1, ArrowDown: 1, ArrowLeft: isMirrored ? 1 : -1, ArrowRight: isMirrored ? -1 : 1 };
}
