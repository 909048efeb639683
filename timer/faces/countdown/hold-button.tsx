import { type KeyboardEvent, type PointerEvent, type ReactNode, useEffect, useRef } from 'react';
import { isActivation } from '#webcommon';
import { hold } from './hold.ts';

interface Props {
  id: string;
  className: string;
  label: string;
  tabIndex?: number;
  onStep: () => void;
  /** Called when the pointer or key is released, or leaves the button. */
  onRelease: () => void;
  children: ReactNode;
}

/** A button that steps when it is pressed, and repeatedly while it is held. */
export function HoldButton({ id, className, label, tabIndex, onStep, onRelease, children }: Props) {
  const letGo = useRef<() => void>(undefined);
  useEffect(() => () => letGo.current?.(), []);

  function press(): void {
    letGo.current ??= hold(onStep);
  }

  function release(): void {
    if (!letGo.current) return;
    letGo.current();
    letGo.current = undefined;
    onRelease();
  }

  return (
    <button
      id={id}
      type="button"
      className={className}
      aria-label={label}
      tabIndex={tabIndex}
      onPointerDown={(event: PointerEvent) => {
        if (event.button !== 0) return;
        // Finish typing in a time field before the first step.
        (document.activeElement as HTMLElement | null)?.blur();
        // Release the capture, so that the button notices when a finger slides off it.
        (event.target as Element).releasePointerCapture(event.pointerId);
        press();
      }}
      onPointerUp={release}
      onPointerLeave={release}
      onPointerCancel={release}
      onKeyDown={(event: KeyboardEvent) => {
        if (!isActivation(event.nativeEvent)) return;
        event.preventDefault();
        press();
      }}
      onKeyUp={(event: KeyboardEvent) => isActivation(event.nativeEvent) && release()}
      onBlur={release}
    >
      {children}
    </button>
  );
}
