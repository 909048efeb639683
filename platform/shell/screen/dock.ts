import type { DrawnDesktop, DrawnWindow } from '#platform/shell/wire';
import { button, element, place } from './element.ts';
import { picture, windowIcon } from './icons.ts';
import { menuEntries } from './menu-entries.ts';
import { Changes, type SystemBar, type SystemBarHost } from './system-bar.ts';

/** The dock of macOS, on the first display: the suite's icon, the other applications, and the minimized windows. */
export class Dock implements SystemBar {
  readonly #dock = element('nav', { className: 'dock', ariaLabel: 'Dock' });
  readonly #room = element('div', { className: 'dock-room' }, this.#dock);
  readonly #host: SystemBarHost;
  readonly #changes = new Changes();

  constructor(layer: HTMLElement, host: SystemBarHost) {
    layer.append(this.#room);
    this.#host = host;
  }

  draw(desktop: DrawnDesktop, windows: readonly DrawnWindow[]): void {
    const { displays, primaryDisplay, dockVisible, dockMenu = [], applicationName, applicationIcon } = desktop;
    const shown = windows
      .filter(({ owner, minimized }) => minimized || owner === 'browser' || owner === 'other')
      .map(({ id, traits: { title, icon }, owner, minimized }) => ({
        id,
        traits: { title, icon },
        owner,
        minimized,
      }));
    if (!this.#changes.since(displays, primaryDisplay, dockVisible, dockMenu, applicationName, applicationIcon, shown))
      return;

    const display = displays.find(({ id }) => id === primaryDisplay);
    if (display) {
      const { bounds, workArea } = display;
      const top = workArea.y + workArea.height;
      place(this.#room, { x: bounds.x, y: top, width: bounds.width, height: bounds.y + bounds.height - top });
    }
    const item = (window: (typeof shown)[number]) => {
      const press = () => this.#host.tell({ type: 'taskbar', id: window.id });
      return button(window.minimized ? 'minimized' : 'running', window.traits.title, press, windowIcon(window));
    };
    const applications = shown.filter(({ minimized }) => !minimized).map(item);
    const minimized = shown.filter((window) => window.minimized).map(item);
    this.#dock.replaceChildren(
      ...(dockVisible ? [this.#suite(desktop)] : []),
      ...applications,
      ...(minimized.length > 0 ? [element('hr'), ...minimized] : []),
    );
    this.#room.hidden = this.#dock.childElementCount === 0;
  }

  #suite({ applicationName, applicationIcon, dockMenu = [], displays, primaryDisplay }: DrawnDesktop): HTMLElement {
    const suite = button(
      'running',
      applicationName,
      () => this.#host.tell({ type: 'taskbar' }),
      picture(applicationIcon),
    );
    suite.addEventListener('contextmenu', (event) => {
      event.preventDefault();
      const within = displays.find(({ id }) => id === primaryDisplay)?.bounds;
      const items = menuEntries(dockMenu, 'darwin', (choice) => this.#host.tell({ type: 'choose', choice }));
      const { x, y } = this.#host.placeOf(suite);
      if (within && items.length > 0)
        this.#host.openMenu({ owner: suite, items, at: { x, y: y - 8 }, above: true, within });
    });
    return suite;
  }
}
