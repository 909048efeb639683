import { type KeyboardEvent, type MouseEvent, useState } from 'react';
import { appActions, MenuNavigationMode } from '../store/index.ts';

const pressKeys: ReadonlySet<string> = new Set(['Enter', ' ']);

/**
 * Makes an element react to clicks, and to Enter and Space when they are released on it. `held` is true while such a
 * key is pressed. Stores whether the pointer or the keyboard was used.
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
        // Ignore the second click of a double click, which would close the popup that the first has opened.
        if (detail !== 2) press(MenuNavigationMode.Pointer);
      },
      onKeyDown: (event: KeyboardEvent) => {
        if (!pressKeys.has(event.key)) return;
        // Prevent Space from scrolling.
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
