import { useEffect, useState } from 'react';
import type { WidgetSDK } from '#hub/sdk';

export interface WidgetInitialization {
  /** The initialisation has ended, successfully or not. A widget also works without the hub. */
  isWidgetInitialized: boolean;
  hasSplashMinimumElapsed: boolean;
}

/** Connects the page's SDK to the hub while the component is mounted. */
export function useWidgetInitialization(
  widget: Pick<WidgetSDK, 'initialize' | 'destroy'>,
  minSplashDurationMs = 1000,
): WidgetInitialization {
  const [isWidgetInitialized, setInitialized] = useState(false);
  const [hasSplashMinimumElapsed, setElapsed] = useState(false);
  // The desktop host shows its own splash screen.
  const minimum = 'deskhostWidget' in globalThis ? 0 : minSplashDurationMs;

  useEffect(() => {
    let gone = false;
    const timer = minimum > 0 ? setTimeout(() => setElapsed(true), minimum) : undefined;
    if (minimum <= 0) setElapsed(true);
    widget.initialize().then(() => {
      if (!gone) setInitialized(true);
    });
    return () => {
      gone = true;
      clearTimeout(timer);
      widget.destroy().catch((error) => console.error('Error ending widget', error));
    };
  }, [widget, minimum]);

  return { isWidgetInitialized, hasSplashMinimumElapsed };
}
