import { type KeyboardEvent, type RefObject, useRef } from 'react';
import { MAX_TEXT_LENGTH } from '../model/index.ts';

/** Shakes the text field when the teacher types into it although it is full. */
export function useShake(): [RefObject<HTMLDivElement | null>, (event: KeyboardEvent<HTMLInputElement>) => void] {
  const element = useRef<HTMLDivElement>(null);
  const shakeAtLimit = ({ key, currentTarget, ctrlKey, metaKey }: KeyboardEvent<HTMLInputElement>) => {
    const { value, selectionStart, selectionEnd } = currentTarget;
    const writes = key.length === 1 && !ctrlKey && !metaKey && selectionStart === selectionEnd;
    if (!writes || value.length < MAX_TEXT_LENGTH) return;
    const offsets = [0, -1, 2, -4, 4, -4, 4, -4, 2, -1, 0];
    element.current?.animate(
      { translate: offsets.map((offset) => `${offset}px`) },
      { duration: 820, easing: 'cubic-bezier(.36, .07, .19, .97)' },
    );
  };
  return [element, shakeAtLimit];
}
