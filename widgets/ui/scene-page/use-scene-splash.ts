import { useEffect, useRef } from 'react';
import type { WidgetSDK, WindowPlugin } from '#hub/sdk';

const SPLASH_TIMEOUT = 10_000;

export interface SceneSplash {
  /** The widget's name in the log. */
  name: string;
  sdk: Pick<WidgetSDK, 'meta'>;
  windowPlugin: Pick<WindowPlugin, 'hideSplash'>;
  isWidgetInitialized: boolean;
  isSceneReady: boolean;
}

/** Hides the host's splash screen when the scene is ready. Returns whether it still covers the widget. */
export function useSceneSplash({ name, sdk, windowPlugin, isWidgetInitialized, isSceneReady }: SceneSplash): boolean {
  const isSplashVisible = sdk.meta.use((meta) => meta.showSplash === true);
  const isReady = isWidgetInitialized && isSceneReady;
  const hasAsked = useRef(false);

  useEffect(() => {
    if (!isReady || hasAsked.current) return;
    hasAsked.current = true;
    // This fails without a hub, but then there is no splash screen.
    windowPlugin.hideSplash().catch(() => {});
  }, [isReady, windowPlugin]);

  useEffect(() => {
    if (!isReady || !isSplashVisible) return;
    const timer = setTimeout(
      () => console.warn(`[${name}] Scene ready for 10s but the host splash is still visible`),
      SPLASH_TIMEOUT,
    );
    return () => clearTimeout(timer);
  }, [isReady, isSplashVisible, name]);

  return isSplashVisible;
}

/** Starts a scene once, when the widget is connected, its scene is ready and the splash screen is gone. */
export function useSceneStart({ start, ...splash }: SceneSplash & { start: () => void }): void {
  const isSplashVisible = useSceneSplash(splash);
  const isReady = splash.isWidgetInitialized && splash.isSceneReady && !isSplashVisible;
  const hasStarted = useRef(false);
  useEffect(() => {
    if (hasStarted.current || !isReady) return;
    hasStarted.current = true;
    start();
  }, [isReady, start]);
}
