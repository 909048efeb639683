import { type KeyboardEvent, type PointerEvent, type ReactNode, useEffect, useRef } from 'react';
import { isActivation } from '#webcommon';
import { hold } from './hold.ts';

interface Props {
  id: string;
  className: string;
  label: string;
  onStep: () => void;
  /** The finger, mouse or key has left the button. */
  onRelease: () => void;
  children: ReactNode;
}

/** Steps when it is pressed, and again and again while it is held. */
export function HoldButton({ id, className, label, onStep, onRelease, children }: Props) {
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
      onPointerDown={(event: PointerEvent) => {
        if (event.button !== 0) return;
        // What is being typed stands before the first step.
        (document.activeElement as HTMLElement | null)?.blur();
        // A finger would stay with what it first touched, here the drawing, wherever it slides.
        (event.target as Element).releasePointerCapture(event.pointerId);
        press();
      }}
      onPointerUp={release}
      onPointerLeave={release}
      onPointerCancel={release}
      onContextMenu={(event) => event.preventDefault()}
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
