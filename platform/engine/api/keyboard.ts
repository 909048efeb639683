import { type Keys, noKeysHeld } from '../keys.ts';
import { KeyboardNotification, NotificationDomain } from '../notification-types.ts';
import type { Project } from '../project.ts';
import { PressedArrows } from '../vocabulary.ts';
import { type Exposed, expose } from './exposed.ts';
import { type Enumeration, enumeration, Handle } from './handle.ts';
import type { Notifications } from './notifications.ts';

/** State of the keys that matter to the engine. The host reports them. */
class KeyboardState extends Handle {
  readonly #notifications: Notifications;
  #arrows = PressedArrows.None as PressedArrows;
  declare readonly isToolModifierSelected: boolean;

  constructor(notifications: Notifications) {
    super();
    this.#notifications = notifications;
  }

  get isToolModifierActive(): boolean {
    return this.isToolModifierSelected;
  }

  get arrowsPressed(): Enumeration<PressedArrows> {
    return enumeration(this.#arrows);
  }

  beganPressingArrows({ value }: Enumeration<PressedArrows>): void {
    this.#press(this.#arrows | value);
  }

  endedPressingArrows({ value }: Enumeration<PressedArrows>): void {
    this.#press(this.#arrows & ~value);
  }

  escapeKey(): string {
    return 'Escape';
  }

  returnKey(): string {
    return '\r';
  }

  backspaceKey(): string {
    return '\b';
  }

  #press(arrows: PressedArrows): void {
    if (arrows === this.#arrows) return;
    this.#arrows = arrows;
    this.#notifications.send(NotificationDomain.Keyboard, KeyboardNotification.DidChange);
  }
}

export type Keyboard = KeyboardState & Exposed<Keys>;

export function createKeyboard({ keys }: Project, notifications: Notifications): Keyboard {
  const keyboard = new KeyboardState(notifications);
  expose(keyboard, Object.keys(noKeysHeld) as (keyof Keys)[], keys);
  return keyboard as Keyboard;
}
