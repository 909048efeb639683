import { useCallback, useRef, useState } from 'react';
import { useNextFrame } from './use-next-frame.ts';

/**
 * The state of a scene's settings panel. `applyChanges` is called after it has closed, and returns whether the scene
 * restarts. If not, the focus returns to the button that opened the panel.
 */
export function useSettingsPanel(applyChanges: () => boolean) {
  const settingsButtonRef = useRef<HTMLButtonElement>(null);
  const [showSettings, setShowSettings] = useState(false);
  const frame = useNextFrame();

  const closeSettings = useCallback(
    (restoreFocus = true) => {
      setShowSettings(false);
      frame.request(() => {
        if (!applyChanges() && restoreFocus) frame.request(() => settingsButtonRef.current?.focus());
      });
    },
    [applyChanges, frame],
  );
  const openSettings = useCallback(() => setShowSettings(true), []);
  return { showSettings, openSettings, closeSettings, settingsButtonRef };
}
