import { Emitter, type Rect } from '#common';
import type { MenuItem, Tray, TrayClick, TrayEvents, Trays } from '#platform/shell';
import type { DesktopState } from '../desktop/desktop-state.ts';
import type { VirtualMenus } from './menus.ts';

export class VirtualTrays implements Trays {
  readonly #desktop: DesktopState;
  readonly #menus: VirtualMenus;
  readonly #trays = new Map<number, VirtualTray>();

  constructor(desktop: DesktopState, menus: VirtualMenus) {
    this.#desktop = desktop;
    this.#menus = menus;
  }

  create(image: string): Tray {
    const id = this.#desktop.nextId();
    const tray = new VirtualTray(id, image, this.#menus, () => {
      if (tray.destroyed) this.#trays.delete(id);
      this.#desktop.changes.emit('desktop');
    });
    this.#trays.set(id, tray);
    this.#desktop.changes.emit('desktop');
    return tray;
  }

  all(): readonly VirtualTray[] {
    return [...this.#trays.values()];
  }

  press(id: number, button: 'left' | 'right', click: TrayClick): void {
    this.#trays.get(id)?.press(button, click);
  }
}

class VirtualTray extends Emitter<TrayEvents> implements Tray {
  readonly id: number;
  readonly image: string;
  toolTip = '';
  destroyed = false;
  readonly #menus: VirtualMenus;
  readonly #changed: () => void;
  #bounds: Rect = { x: 0, y: 0, width: 0, height: 0 };

  constructor(id: number, image: string, menus: VirtualMenus, changed: () => void) {
    super();
    this.id = id;
    this.image = image;
    this.#menus = menus;
    this.#changed = changed;
  }

  setToolTip(text: string): void {
    this.toolTip = text;
    this.#changed();
  }

  popUpMenu(items: readonly MenuItem[]): void {
    this.#menus.openAt(items, { x: this.#bounds.x, y: this.#bounds.y });
  }

  destroy(): void {
    this.destroyed = true;
    this.#changed();
  }

  /** Handles a press on the icon. */
  press(button: 'left' | 'right', click: TrayClick): void {
    this.#bounds = click.bounds;
    this.emit(button === 'left' ? 'click' : 'right-click', click);
  }
}
