import { type RefObject, useEffect } from 'react';

/** Calls back for presses outside an element, including those whose events don't bubble. */
export function useClickOutside(element: RefObject<Element | null>, enabled: boolean, onPress: () => void): void {
  useEffect(() => {
    if (!enabled) return;
    const handlePress = ({ target }: PointerEvent) => {
      if (!element.current?.contains(target as Node)) onPress();
    };
    document.addEventListener('pointerdown', handlePress, { capture: true });
    return () => document.removeEventListener('pointerdown', handlePress, { capture: true });
  }, [element, enabled, onPress]);
}
