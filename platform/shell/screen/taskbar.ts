import type { DrawnDesktop, DrawnWindow } from '#platform/shell/wire';
import { button, element, place } from './element.ts';
import { icon, picture, windowIcon } from './icons.ts';
import { Changes, clock, type SystemBar, type SystemBarHost, trayButtons } from './system-bar.ts';

type Task = Parameters<typeof windowIcon>[0] &
  Pick<DrawnWindow, 'id' | 'focused' | 'flashing'> & { traits: { title: string } };

/** The taskbar of Windows, on every display. */
export class Taskbar implements SystemBar {
  readonly #layer: HTMLElement;
  readonly #host: SystemBarHost;
  readonly #changes = new Changes();

  constructor(layer: HTMLElement, host: SystemBarHost) {
    this.#layer = layer;
    this.#host = host;
  }

  draw(
    { displays, trays, primaryDisplay, applicationName, applicationIcon }: DrawnDesktop,
    windows: readonly DrawnWindow[],
  ): void {
    const shown = windows
      .filter(({ traits, visible, minimized, parent }) => !traits.skipTaskbar && (visible || minimized) && !parent)
      .map(({ id, traits: { title, icon }, flashing, owner }) => {
        // A dialog has no button of its own: its parent's button shows its focus too.
        const focused = windows.some((window) => window.focused && (window.id === id || window.parent === id));
        return { id, traits: { title, icon }, focused, flashing, owner };
      });
    const pinned = {
      name: applicationName,
      icon: applicationIcon,
      isOpen: shown.some(({ owner }) => owner === 'suite'),
    };
    if (!this.#changes.since(displays, trays, primaryDisplay, pinned, shown)) return;
    const focused = (document.activeElement as HTMLElement | null)?.dataset.button;
    this.#layer.replaceChildren(
      ...displays.map(({ id, bounds, workArea }) => {
        const bar = element(
          'nav',
          { className: 'taskbar', ariaLabel: 'Taskbar' },
          this.#start(),
          ...(pinned.isOpen ? [] : [this.#pinned(pinned)]),
          ...shown.map(this.#task),
        );
        const corner = element(
          'div',
          { className: 'corner' },
          ...(id === primaryDisplay ? trayButtons(trays, this.#host) : []),
        );
        corner.append(clock({ hour: 'numeric', minute: '2-digit' }));
        bar.append(corner);
        const top = workArea.y + workArea.height;
        place(bar, { x: bounds.x, y: top, width: bounds.width, height: bounds.y + bounds.height - top });
        return bar;
      }),
    );
    if (focused) this.#layer.querySelector<HTMLElement>(`[data-button="${focused}"]`)?.focus();
  }

  #start(): HTMLElement {
    const open = () => {
      const { x, y } = this.#host.placeOf(start);
      this.#host.openDesktopMenu({ x, y: y - 8 }, start);
    };
    const start = button('start', 'Displays and power', open, icon('displays'));
    start.dataset.button = 'start';
    return start;
  }

  /** The suite's own button, shown while it has no window in the taskbar, so that the user can get back to it. */
  #pinned({ name, icon }: { name: string; icon: string }): HTMLElement {
    const pinned = button('pinned', name, () => this.#host.tell({ type: 'taskbar' }), picture(icon));
    pinned.dataset.button = 'pinned';
    return pinned;
  }

  readonly #task = (window: Task) => {
    const press = () => this.#host.tell({ type: 'taskbar', id: window.id });
    const title = element('span', { className: 'label', dir: 'auto' }, window.traits.title);
    const task = button('task', window.traits.title, press, windowIcon(window), title);
    task.classList.toggle('focused', window.focused);
    task.classList.toggle('flashing', window.flashing);
    task.ariaPressed = String(window.focused);
    task.dataset.button = String(window.id);
    return task;
  };
}
