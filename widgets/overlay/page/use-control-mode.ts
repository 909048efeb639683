import { type MouseEvent, type RefObject, useEffect, useEffectEvent, useRef, useState } from 'react';
import type { Direction } from '#i18n';
import type { InteractionInput } from '../canvas/input-mode.ts';
import { focusStepForKey, moveFocusCyclic } from './focus-order.ts';
import { readLaunchInput } from './launch-input.ts';
import type { Announcer } from './use-announcer.ts';

/** "active": keys move what the overlay shows; "navigation": keys move the focus between the controls. */
export type ControlMode = 'active' | 'navigation';

interface Options {
  direction: Direction;
  announcer: Pick<Announcer<never>, 'announceActiveMode' | 'announceNavigationMode'>;
  /** True while a dialog is open, which handles the keys itself. */
  areKeysElsewhere: boolean;
  /** Called before a key presses a button. `isRemote` is true for a remote control. */
  onButtonKey: (isRemote: boolean) => void;
  /** Called when the teacher changes the mode by keyboard. */
  onUse?: () => void;
}

/**
 * Manages whether keys go to the canvas or to the controls around it. Everything can be reached with the arrow keys
 * alone.
 */
export function useControlMode(root: RefObject<HTMLElement | null>, options: Options) {
  const { direction, announcer, areKeysElsewhere, onButtonKey, onUse } = options;
  const [mode, setMode] = useState<ControlMode>('active');
  const [activeInput, setActiveInput] = useState(() => readLaunchInput());
  const [isCanvasFocused, setCanvasFocused] = useState(false);
  const canvas = useRef<HTMLCanvasElement>(null);

  const activate = (input: InteractionInput) => {
    setMode('active');
    setActiveInput(input);
    const focused = document.activeElement as HTMLElement | null;
    if (root.current?.contains(focused)) focused?.blur();
  };
  const activateByKey = () => {
    onUse?.();
    activate('keyboard');
    announcer.announceActiveMode();
  };
  const navigate = () => {
    setMode('navigation');
    announcer.announceNavigationMode();
  };
  const moveFocus = (step: number) => {
    const focused = mode === 'navigation' && root.current?.contains(document.activeElement);
    if (root.current) moveFocusCyclic(root.current, focused ? document.activeElement : canvas.current, step);
  };

  const press = useEffectEvent((event: KeyboardEvent) => {
    const { key, shiftKey, ctrlKey, altKey, metaKey } = event;
    if (areKeysElsewhere || !canvas.current || ctrlKey || altKey || metaKey) return;
    if (key === 'Tab') {
      event.preventDefault();
      onUse?.();
      moveFocus(shiftKey ? -1 : 1);
      navigate();
      return;
    }
    if (mode !== 'navigation') return;
    const focused = document.activeElement;
    const step = focusStepForKey(key, direction);
    if (step !== 0) moveFocus(step);
    else if (key !== 'Enter' && key !== ' ') return;
    else if (focused === canvas.current) activateByKey();
    else if (focused instanceof HTMLButtonElement && root.current?.contains(focused)) {
      onButtonKey(event.target === window);
      focused.click();
    } else return;
    event.preventDefault();
  });
  useEffect(() => {
    const listener = (event: KeyboardEvent) => press(event);
    window.addEventListener('keydown', listener);
    return () => window.removeEventListener('keydown', listener);
  }, []);

  return {
    mode,
    activeInput,
    isCanvasFocused,
    /** Sends keys to the canvas. */
    activate,
    /** Sends keys to the controls. `navigate` also announces that. */
    giveKeysToControls: () => setMode('navigation'),
    navigate,
    /** Called for Escape on the canvas. */
    leaveCanvas: () => {
      onUse?.();
      navigate();
      canvas.current?.focus();
    },
    canvasProps: {
      tabIndex: 0,
      role: 'button',
      canvasRef: canvas,
      onFocus: () => setCanvasFocused(true),
      onBlur: () => setCanvasFocused(false),
      // A click without a pointer comes from a screen reader.
      onClick: ({ detail }: MouseEvent) => {
        if (detail === 0 && mode === 'navigation' && isCanvasFocused) activateByKey();
      },
    },
  };
}
