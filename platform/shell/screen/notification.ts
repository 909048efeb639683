import type { DrawnDesktop, FromScreen } from '#platform/shell/wire';
import { button, element } from './element.ts';
import { icon, picture } from './icons.ts';
import { Changes } from './system-bar.ts';

/** A notification of an application, in the corner where its system shows them, until the user dismisses it. */
export class NotificationCard {
  readonly #layer: HTMLElement;
  readonly #tell: (message: FromScreen) => void;
  readonly #changes = new Changes();
  #card: HTMLElement | undefined;

  constructor(layer: HTMLElement, tell: (message: FromScreen) => void) {
    this.#layer = layer;
    this.#tell = tell;
  }

  draw({ notification, applicationIcon, platform, displays, primaryDisplay }: DrawnDesktop): void {
    const { x = 0, y = 0, width = 0, height = 0 } = displays.find(({ id }) => id === primaryDisplay)?.workArea ?? {};
    if (!this.#changes.since(notification, x, y, width, height)) return;
    this.#card?.remove();
    if (!notification) return;
    this.#card = element(
      'aside',
      { className: 'notification', role: 'alert' },
      picture(applicationIcon),
      element('div', { dir: 'auto' }, element('strong', {}, notification.title), element('p', {}, notification.text)),
      button('dismiss', 'Dismiss', () => this.#tell({ type: 'dismiss-notification' }), icon('close')),
    );
    const edge =
      platform === 'darwin' ? { top: `${y + 12}px` } : { top: `${y + height - 12}px`, translate: '-100% -100%' };
    Object.assign(this.#card.style, { left: `${x + width - 12}px`, ...edge });
    this.#layer.append(this.#card);
  }
}
