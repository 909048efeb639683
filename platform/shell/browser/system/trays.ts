import { Emitter, type Rect } from '#common';
import type { MenuItem, Tray, TrayClick, TrayEvents, Trays } from '#platform/shell';
import type { Desk } from '../desk/desk.ts';
import type { DeskMenus } from './menus.ts';

export class DeskTrays implements Trays {
  readonly #desk: Desk;
  readonly #menus: DeskMenus;
  readonly #trays = new Map<number, DeskTray>();

  constructor(desk: Desk, menus: DeskMenus) {
    this.#desk = desk;
    this.#menus = menus;
  }

  create(image: string): Tray {
    const id = this.#desk.nextId();
    const tray = new DeskTray(id, image, this.#menus, () => {
      if (tray.destroyed) this.#trays.delete(id);
      this.#desk.changes.emit('desktop');
    });
    this.#trays.set(id, tray);
    this.#desk.changes.emit('desktop');
    return tray;
  }

  all(): readonly DeskTray[] {
    return [...this.#trays.values()];
  }

  press(id: number, button: 'left' | 'right', click: TrayClick): void {
    this.#trays.get(id)?.press(button, click);
  }
}

class DeskTray extends Emitter<TrayEvents> implements Tray {
  readonly id: number;
  image: string;
  toolTip = '';
  destroyed = false;
  readonly #menus: DeskMenus;
  readonly #changed: () => void;
  #menu: readonly MenuItem[] | undefined;
  #bounds: Rect = { x: 0, y: 0, width: 0, height: 0 };

  constructor(id: number, image: string, menus: DeskMenus, changed: () => void) {
    super();
    this.id = id;
    this.image = image;
    this.#menus = menus;
    this.#changed = changed;
  }

  setImage(image: string): void {
    this.image = image;
    this.#changed();
  }

  setToolTip(text: string): void {
    this.toolTip = text;
    this.#changed();
  }

  setMenu(items: readonly MenuItem[] | undefined): void {
    this.#menu = items;
  }

  popUpMenu(items: readonly MenuItem[] | undefined = this.#menu): void {
    if (items) this.#menus.openAt(items, { x: this.#bounds.x, y: this.#bounds.y });
  }

  destroy(): void {
    this.destroyed = true;
    this.#changed();
  }

  /** A menu that was set opens by itself, as a system's own would. */
  press(button: 'left' | 'right', click: TrayClick): void {
    this.#bounds = click.bounds;
    this.emit(button === 'left' ? 'click' : 'right-click', click);
    if (button === 'right') this.popUpMenu();
  }
}
