/*
 * Listens for keys on the window, and runs the caller's actions for closing the settings or
 * starting the primary action.
 */
import { type RefObject, useEffect } from 'react';
import { focusedElement } from './blur-active-element-within.ts';

export interface WidgetShortcuts {
  controlBarRef: RefObject<HTMLElement | null>;
  showSettings: boolean;
  isBusy: boolean;
  closeSettings: (restoreFocus?: boolean) => void;
  primaryAction: () => void;
  blurActiveElementWithin: (container: Element | null) => boolean;
}

/** Handles Escape and Enter in the whole page, unless another element does. */
export function useWidgetShortcuts({
  controlBarRef,
  showSettings,
  isBusy,
  closeSettings,
  primaryAction,
  blurActiveElementWithin,
}: WidgetShortcuts): void {
  // The handler captures these values, so the listener is replaced when one of them changes.
  // Callbacks that are new on each render would replace it each time.
  useEffect(() => {
    const handleKey = (event: KeyboardEvent) => {
      if (event.key === 'Escape') {
        // Leaving the control bar uses up this Escape, so open settings need another press.
        if (blurActiveElementWithin(controlBarRef.current)) {
          event.preventDefault();
        } else if (showSettings) {
          event.preventDefault();
          closeSettings(false);
        }
      } else if (event.key === 'Enter' && !showSettings && !isBusy && !focusedElement()) {
        // Reached only if `focusedElement` returns nothing, so Enter on a focused control keeps
        // its own effect.
        event.preventDefault();
        primaryAction();
      }
    };
    window.addEventListener('keydown', handleKey);
    return () => window.removeEventListener('keydown', handleKey);
  }, [controlBarRef, showSettings, isBusy, closeSettings, primaryAction, blurActiveElementWithin]);
}
