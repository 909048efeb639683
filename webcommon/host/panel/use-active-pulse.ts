import { useEffect, useEffectEvent, useState } from 'react';
import type { PanelPlace } from '#webcommon';
import type { PanelApp } from './panel-app.ts';

const PULSE = 1000;

/**
 * Handles the panel's requests to a window. Returns true for a moment after the keyboard or remote control has moved to
 * it, so that the class sees where. `onActive` focuses the window's first control.
 */
export function useActivePulse<Config extends PanelPlace>(panel: PanelApp<Config>, onActive: () => void): boolean {
  const [isPulsing, setPulsing] = useState(false);
  const active = useEffectEvent(onActive);
  useEffect(() => {
    let end: ReturnType<typeof setTimeout>;
    const removers = [
      panel.window.on('wantsMore', () => void panel.add()),
      panel.window.on('active', () => {
        active();
        setPulsing(true);
        clearTimeout(end);
        end = setTimeout(() => setPulsing(false), PULSE);
      }),
    ];
    return () => {
      for (const remove of removers) remove();
      clearTimeout(end);
    };
  }, [panel]);
  return isPulsing;
}
