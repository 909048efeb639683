import { type RefObject, useEffect } from 'react';

/** Hears presses outside an element, also those that the element below keeps from travelling on. */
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
