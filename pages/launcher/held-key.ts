import { type KeyboardEvent, useState } from 'react';

const selectionKeys: ReadonlySet<string> = new Set(['Enter', ' ']);

/**
 * Enter and Space select when they are released where they were pressed. `held` is true in between; another key, or a
 * release that began elsewhere, selects nothing.
 */
export function useHeldKey(onSelect: () => void) {
  const [heldKey, setHeldKey] = useState<string>();
  return {
    held: heldKey !== undefined,
    handlers: {
      onKeyDown: (event: KeyboardEvent) => {
        if (!selectionKeys.has(event.key)) return;
        // Space would scroll, and both would click a real button.
        event.preventDefault();
        if (!event.repeat) setHeldKey(event.key);
      },
      onKeyUp: ({ key }: KeyboardEvent) => {
        if (key !== heldKey) return;
        setHeldKey(undefined);
        onSelect();
      },
      onBlur: () => setHeldKey(undefined),
    },
  };
}
