import { useEffect } from 'react';
import { classes } from '#design';
import { appActions, useAppStore } from '../store/index.ts';
import { useAnnotateStore } from './store/index.ts';

/** While the launcher's menu is open, a press outside it closes the menu instead of drawing. */
export function UtilityBeltOverlay() {
  useUserActivity();
  const isMenuOpen = useAppStore(({ menu }) => menu.showMenu);
  const isShown = useAnnotateStore(({ controls }) => controls.showControls) && isMenuOpen;
  return (
    <div
      className={classes('annotate-with-menu-utility-belt-overlay', isShown ? 'visible' : 'hidden')}
      role="presentation"
      onPointerDown={() => appActions.menu.setShowMenu(false)}
    />
  );
}

/** Keeps track of pointers that are drawing, because the menu must not open by itself meanwhile. */
function useUserActivity(): void {
  useEffect(() => {
    const listeners = new AbortController();
    const options = { signal: listeners.signal, capture: true };
    const { setUserActive } = appActions.menu;
    window.addEventListener('pointerdown', () => setUserActive(true), options);
    for (const end of ['pointerup', 'pointercancel', 'blur']) {
      window.addEventListener(end, () => setUserActive(false), options);
    }
    return () => listeners.abort();
  }, []);
}
