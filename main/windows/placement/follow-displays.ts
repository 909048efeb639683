import type { Remover } from '#common';
import { type Display, type ShellWindow, shell } from '#platform/shell';
import { DisplayEvent, DisplayManager, type WatchOptions } from './display-manager.ts';
import { topologySignature } from './topology.ts';

/**
 * Calls `place` with the reported display when a window must be placed again. `changed`: displays were added, removed
 * or moved, or have another size or scale.
 */
export function followDisplays(
  window: ShellWindow,
  place: (reported: Display, changed: boolean) => void,
  options?: WatchOptions,
): Remover {
  const { displays } = shell();
  let known = topologySignature(displays.all());
  const onDisplayChange = (reported: Display) => {
    const signature = topologySignature(displays.all());
    const changed = signature !== known;
    known = signature;
    place(reported, changed);
  };
  const watcher = new DisplayManager(window, options);
  watcher.on(DisplayEvent.DISPLAY_CHANGED, onDisplayChange);
  watcher.on(DisplayEvent.DISPLAY_COUNT_CHANGED, onDisplayChange);
  return () => watcher.removeListeners();
}
