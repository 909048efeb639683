import type { Point, Rect } from '#common';
import type { Platform } from '#platform/shell';
import type { DrawnDesktop, DrawnTray, DrawnWindow, FromScreen } from '#platform/shell/wire';
import { Dock } from './dock.ts';
import { button, element } from './element.ts';
import type { Menus } from './menu.ts';
import { MenuBar } from './menu-bar.ts';
import { Taskbar } from './taskbar.ts';

/** What the taskbar, the menu bar and the dock need of the desktop. */
export interface ShelfSurroundings {
  tell(message: FromScreen): void;
  openMenu: Menus['open'];
  openDesktopMenu(at: Point, owner: Element): void;
  /** Where an element of the screen lies on the desktop. */
  placeOf(box: Element): Rect;
}

export interface Shelf {
  draw(desktop: DrawnDesktop, windows: readonly DrawnWindow[]): void;
}

/** The system's own furniture, drawn in one layer of the stack. */
export class Shelves {
  readonly layer = element('div', { className: 'shelves' });
  readonly #platform: Platform;
  readonly #shelves: readonly Shelf[];

  constructor(platform: Platform, around: ShelfSurroundings) {
    this.#platform = platform;
    this.#shelves =
      platform === 'darwin'
        ? [new MenuBar(this.layer, around), new Dock(this.layer, around)]
        : [new Taskbar(this.layer, around)];
  }

  draw(desktop: DrawnDesktop, windows: readonly DrawnWindow[]): void {
    for (const shelf of this.#shelves) shelf.draw(desktop, windows);
  }

  /** Windows in full screen cover the shelves, and those that stay on top: on macOS only from the highest level. */
  isCoveredBy({ traits, visible, minimized, fullScreen }: DrawnWindow): boolean {
    const onTop = this.#platform === 'darwin' ? traits.level.name === 'screen-saver' : traits.level.name !== 'normal';
    return visible && !minimized && (fullScreen || onTop);
  }
}

export function trayButtons(trays: readonly DrawnTray[], around: ShelfSurroundings): HTMLElement[] {
  return trays.map((tray) => {
    const press = (event: MouseEvent, pressed: 'left' | 'right') => {
      event.preventDefault();
      const bounds = around.placeOf(icon);
      around.tell({ type: 'tray', id: tray.id, button: pressed, control: event.ctrlKey, bounds });
    };
    const picture = Object.assign(new Image(), { src: tray.image, alt: '' });
    const icon = button('tray', tray.toolTip, (event) => press(event, 'left'), picture);
    icon.addEventListener('contextmenu', (event) => press(event, 'right'));
    return icon;
  });
}

/** The time of day, for as long as it is in the document. */
export function clock(options: Intl.DateTimeFormatOptions): HTMLTimeElement {
  const face = element('time');
  const show = () => {
    face.textContent = new Date().toLocaleString(navigator.language, options);
  };
  show();
  const timer = setInterval(() => (face.isConnected ? show() : clearInterval(timer)), 5000);
  return face;
}

/** Answers whether what a shelf shows has changed since it was last drawn, so that a moving window costs nothing. */
export class Changes {
  #last = '';

  since(...shown: unknown[]): boolean {
    const now = JSON.stringify(shown);
    const changed = now !== this.#last;
    this.#last = now;
    return changed;
  }
}
