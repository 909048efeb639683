import { type KeyboardEvent, type MouseEvent, useState } from 'react';
import { appActions, MenuNavigationMode } from '../store/index.ts';

const pressKeys: ReadonlySet<string> = new Set(['Enter', ' ']);

/**
 * What makes an element answer to a click, and to Enter and Space when they are released where they were pressed. `held`
 * is true in between. The store learns which of the two it was.
 */
export function usePress(onPress: (by: MenuNavigationMode) => void) {
  const [heldKey, setHeldKey] = useState<string>();
  const press = (by: MenuNavigationMode) => {
    appActions.menu.setMenuNavigationMode(by);
    onPress(by);
  };
  return {
    held: heldKey !== undefined,
    handlers: {
      onClick: ({ detail }: MouseEvent) => {
        // The second click of a double click would close the popup that the first has opened.
        if (detail !== 2) press(MenuNavigationMode.Pointer);
      },
      onKeyDown: (event: KeyboardEvent) => {
        if (!pressKeys.has(event.key)) return;
        // Space would scroll.
        event.preventDefault();
        if (!event.repeat) setHeldKey(event.key);
      },
      onKeyUp: ({ key }: KeyboardEvent) => {
        if (key !== heldKey) return;
        setHeldKey(undefined);
        press(MenuNavigationMode.Keyboard);
      },
      onBlur: () => setHeldKey(undefined),
    },
  };
}
