import type { DrawnDesktop, DrawnWindow } from '#platform/shell/wire';
import { displayAt } from './displays.ts';
import { button, element, place } from './element.ts';
import { icon } from './icons.ts';
import type { MenuEntry } from './menu.ts';
import { menuEntries } from './menu-entries.ts';
import { Changes, clock, type SystemBar, type SystemBarHost, trayButtons } from './system-bar.ts';

/** The menu bar of macOS, on every display: the menus of the application in front, and the tray. */
export class MenuBar implements SystemBar {
  readonly #bars = element('div');
  readonly #host: SystemBarHost;
  readonly #changes = new Changes();

  constructor(layer: HTMLElement, host: SystemBarHost) {
    layer.append(this.#bars);
    this.#host = host;
  }

  draw(desktop: DrawnDesktop, windows: readonly DrawnWindow[]): void {
    const { displays, trays, applicationName, applicationMenu = [], browserName } = desktop;
    const front = windows.find(({ focused }) => focused);
    const other =
      front && (front.owner === 'browser' || front.owner === 'other')
        ? front.owner === 'browser'
          ? browserName
          : front.traits.title
        : undefined;
    if (!this.#changes.since(displays, trays, applicationName, applicationMenu, other)) return;

    const choose = (choice: number) => this.#host.tell({ type: 'choose', choice });
    const menus = applicationMenu
      .filter(({ visible }) => visible !== false)
      .map((item) => ({ label: item.label, items: menuEntries(item.submenu ?? [], 'darwin', choose) }));
    const shown = other !== undefined ? [{ label: other, items: [] }] : menus;
    if (shown.length === 0) shown.push({ label: applicationName, items: [] });

    this.#bars.replaceChildren(
      ...displays.map((display) => {
        const system = button(
          'system',
          'Displays and power',
          () => {
            const { x, y, height } = this.#host.placeOf(system);
            this.#host.openDesktopMenu({ x, y: y + height }, system);
          },
          icon('displays'),
        );
        const titles = shown.map(({ label, items }) => this.#title(label, items, desktop));
        const corner = element('div', { className: 'corner' }, ...trayButtons(trays, this.#host));
        corner.append(clock({ weekday: 'short', hour: 'numeric', minute: '2-digit' }));
        const bar = element('nav', { className: 'menu-bar', ariaLabel: 'Menu bar' }, system, ...titles, corner);
        const { bounds, workArea } = display;
        place(bar, { ...bounds, height: workArea.y - bounds.y });
        return bar;
      }),
    );
  }

  #title(label: string, items: readonly MenuEntry[], desktop: DrawnDesktop): HTMLElement {
    const open = () => {
      const { x, y, height } = this.#host.placeOf(title);
      const within = displayAt(desktop.displays, { x, y })?.bounds;
      if (!within || items.length === 0) return;
      const sideways = (step: 1 | -1) => {
        const titles = [...(title.parentElement?.querySelectorAll<HTMLElement>('.title') ?? [])];
        titles.at((titles.indexOf(title) + step) % titles.length)?.click();
      };
      this.#host.openMenu({ owner: title, items, at: { x, y: y + height }, within, sideways });
    };
    const title = button('title', label, open, document.createTextNode(label));
    title.title = '';
    title.ariaHasPopup = 'menu';
    title.addEventListener('pointerenter', () => {
      const other = title.parentElement?.querySelector('.title[aria-expanded="true"]');
      if (other && other !== title) open();
    });
    return title;
  }
}
