import { GestureEventPhase, type KeyboardGestureEvent, KeyboardGestureRecognizer, KeyName } from '#gestures';
import { KeyboardNotification, NotificationDomain, PressedArrows } from '#platform/engine';
import type { ProjectContext } from '../project-context.ts';
import { initialStateOf, type ModuleOptions, moduleOf } from './domain-module.ts';
import { type Field, fieldsOf, type StateOf } from './fields.ts';

const { mirror, mirrorChoice, value } = fieldsOf((context: ProjectContext) => context.keyboard);

/** The key values held, in the order in which they were pressed: the page's keys say it, not the engine. */
const pressedKeys: Field<ProjectContext, readonly string[]> = { read: () => undefined, fallback: [], initial: [] };

const fields = {
  isAltPressed: mirror('isAltPressed', false),
  isControlPressed: mirror('isControlPressed', false),
  isCommandPressed: mirror('isCommandPressed', false),
  isSpacePressed: mirror('isSpacePressed', false),
  isShiftPressed: mirror('isShiftPressed', false),
  arrowsPressed: mirrorChoice('arrowsPressed', PressedArrows.None),
  pressedKeys,
  isToolModifierActive: mirror('isToolModifierActive', false),
  isToolModifierSelected: value('isToolModifierSelected', false),
};

export type KeyboardState = StateOf<typeof fields>;
export const defaultKeyboardState: Readonly<KeyboardState> = initialStateOf(fields);

const KeyboardFields = moduleOf<ProjectContext, typeof fields>(fields, {
  [NotificationDomain.Keyboard]: {
    [KeyboardNotification.DidChange]: [
      'isAltPressed',
      'isControlPressed',
      'isCommandPressed',
      'isSpacePressed',
      'isShiftPressed',
      'arrowsPressed',
      'isToolModifierActive',
      'isToolModifierSelected',
    ],
  },
});

const arrows: Readonly<Record<string, PressedArrows>> = {
  [KeyName.ArrowUp]: PressedArrows.Up,
  [KeyName.ArrowDown]: PressedArrows.Down,
  [KeyName.ArrowLeft]: PressedArrows.Left,
  [KeyName.ArrowRight]: PressedArrows.Right,
};

/** Each modifier with what an event says of it: of the space bar events say nothing. */
const modifiers = [
  [KeyName.Alt, 'isAltPressed', 'altKey'],
  [KeyName.Control, 'isControlPressed', 'ctrlKey'],
  [KeyName.Shift, 'isShiftPressed', 'shiftKey'],
  [KeyName.Meta, 'isCommandPressed', 'metaKey'],
  [KeyName.Space, 'isSpacePressed', undefined],
] as const;

/** Lets the engine know which modifiers and arrows are held. */
export class KeyboardModule extends KeyboardFields {
  #stopListening: (() => void) | undefined;

  protected override initialize(options: ModuleOptions<ProjectContext, KeyboardState>): void {
    super.initialize(options);
    const { gestureManager } = options;
    const recognizer = new KeyboardGestureRecognizer({ handler: (event) => this.#keyChanged(event) });
    gestureManager.addGestureRecognizer(recognizer);
    this.#stopListening = () => gestureManager.removeGestureRecognizer(recognizer);
  }

  protected override destroy(): void {
    this.#stopListening?.();
    this.#stopListening = undefined;
    super.destroy();
  }

  beganPressingArrows(value: PressedArrows): void {
    this.context?.keyboard.beganPressingArrows({ value });
  }

  endedPressingArrows(value: PressedArrows): void {
    this.context?.keyboard.endedPressingArrows({ value });
  }

  /** What the engine calls these keys. */
  escapeKey(): string {
    return this.context?.keyboard.escapeKey() ?? 'rzke::GetKeyboardKeyEscape()';
  }

  returnKey(): string {
    return this.context?.keyboard.returnKey() ?? '\r';
  }

  backspaceKey(): string {
    return this.context?.keyboard.backspaceKey() ?? '\b';
  }

  #keyChanged(event: KeyboardGestureEvent): void {
    const keyboard = this.context?.keyboard;
    if (!keyboard) return;
    this.store?.setState({ pressedKeys: event.pressedKeys });
    const isPress = event.phase === GestureEventPhase.start;
    const isRelease = event.phase === GestureEventPhase.complete || event.phase === GestureEventPhase.cancel;
    const key = event.normalizedKey;
    const arrow = arrows[key];
    if (arrow && isPress) this.beganPressingArrows(arrow);
    if (arrow && isRelease) this.endedPressingArrows(arrow);
    for (const [name, flag, held] of modifiers) {
      if (isPress && key === name) keyboard[flag] = true;
      if (isRelease && (key === name || (held && !event[held]))) keyboard[flag] = false;
    }
    // With Meta held the system keeps the releases of other keys to itself.
    if (isPress && event.metaKey && event.shiftKey) {
      keyboard.isCommandPressed = false;
      keyboard.isShiftPressed = false;
    }
  }
}
