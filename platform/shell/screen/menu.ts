import { keepInside, type Point, type Rect } from '#common';
import { element } from './element.ts';
import { icon } from './icons.ts';

export interface MenuEntry {
  label?: string;
  /** The keyboard shortcut, as shown beside the label. */
  keys?: string;
  separator?: boolean;
  disabled?: boolean;
  checked?: boolean;
  submenu?: readonly MenuEntry[];
  run?: () => void;
}

interface OpenMenu {
  /** The element that opened the menu. A second press on it closes the menu. */
  owner?: Element;
  items: readonly MenuEntry[];
  /** The position of the menu's upper corner, or with `above` of its lower one. */
  at: Point;
  above?: boolean;
  within: Rect;
  /** Called on Left and Right at the top level, to switch between the menus of a menu bar. */
  sideways?: (step: 1 | -1) => void;
}

/** The one menu that can be open, with its submenus. */
export class Menus {
  readonly #layer: HTMLElement;
  readonly #closed: () => void;
  #open: { lists: HTMLElement[]; menu: OpenMenu } | undefined;

  /** `closed` is called when the menu closes, to restore the keyboard focus. */
  constructor(layer: HTMLElement, closed: () => void) {
    this.#layer = layer;
    this.#closed = closed;
  }

  open(menu: OpenMenu): void {
    if (menu.owner && menu.owner === this.#open?.menu.owner) {
      this.close();
      return;
    }
    this.#takeAway();
    this.#open = { lists: [], menu };
    if (menu.owner) menu.owner.ariaExpanded = 'true';
    this.#show(menu.items, menu.at, menu.above ?? false);
  }

  close(): void {
    if (!this.#open) return;
    this.#takeAway();
    this.#closed();
  }

  /** To be called on every press. One outside the menu closes it. */
  pressed(target: EventTarget | null): void {
    const own = [...(this.#open?.lists ?? []), this.#open?.menu.owner];
    if (!own.some((element) => element?.contains(target as Node))) this.close();
  }

  #takeAway(): void {
    const open = this.#open;
    this.#open = undefined;
    for (const list of open?.lists ?? []) list.remove();
    if (open?.menu.owner) open.menu.owner.ariaExpanded = 'false';
  }

  #show(items: readonly MenuEntry[], at: Point, above: boolean, besides = 0): void {
    const open = this.#open;
    if (!open) return;
    const level = open.lists.length;
    const list = element('div', { className: 'menu', role: 'menu', tabIndex: -1 });
    for (const item of items) list.append(this.#row(item, level));
    list.addEventListener('keydown', (event) => this.#key(event, list, level));
    list.addEventListener('contextmenu', (event) => event.preventDefault());
    open.lists.push(list);
    this.#layer.append(list);

    const { within } = open.menu;
    const { offsetWidth: width, offsetHeight: height } = list;
    const fits = at.x + width <= within.x + within.width;
    const x = fits ? at.x : at.x - width - besides;
    const place = keepInside({ x, y: above ? at.y - height : at.y, width, height }, within);
    list.style.left = `${place.x}px`;
    list.style.top = `${place.y}px`;
    list.focus({ preventScroll: true });
  }

  #row(item: MenuEntry, level: number): HTMLElement {
    if (item.separator) return element('hr');
    const row = element(
      'button',
      {
        type: 'button',
        role: item.checked === undefined ? 'menuitem' : 'menuitemcheckbox',
        disabled: item.disabled ?? false,
      },
      element('span', { className: 'mark' }, ...(item.checked ? [icon('check')] : [])),
      element('span', { className: 'label', dir: 'auto' }, item.label ?? ''),
      element('span', { className: 'keys' }, ...(item.submenu ? [icon('more')] : [item.keys ?? ''])),
    );
    if (item.checked !== undefined) row.ariaChecked = String(item.checked);
    const unfold = () => {
      this.#closeBelow(level);
      const { offsetLeft: x, offsetTop: y } = row.parentElement as HTMLElement;
      const at = { x: x + row.offsetWidth + 6, y: y + row.offsetTop - 5 };
      if (item.submenu) this.#show(item.submenu, at, false, row.offsetWidth + 6);
    };
    if (item.submenu) row.ariaHasPopup = 'menu';
    // Not on "pointerenter": if a menu opens below a resting pointer, that would select an entry while the user works
    // with the keyboard.
    row.addEventListener('pointermove', () => {
      if (document.activeElement === row) return;
      row.focus();
      unfold();
      if (item.submenu) row.focus();
    });
    row.addEventListener('click', () => {
      if (item.submenu) return unfold();
      this.close();
      item.run?.();
    });
    return row;
  }

  #closeBelow(level: number): void {
    for (const list of this.#open?.lists.splice(level + 1) ?? []) list.remove();
  }

  #key(event: KeyboardEvent, list: HTMLElement, level: number): void {
    const rows = [...list.querySelectorAll<HTMLElement>('button:enabled')];
    const at = rows.indexOf(document.activeElement as HTMLElement);
    const back = () => {
      this.#closeBelow(level - 1);
      this.#open?.lists[level - 1]?.querySelector<HTMLElement>('[aria-haspopup]:focus, button')?.focus();
    };
    const actions: Record<string, () => void> = {
      ArrowDown: () => rows[(at + 1) % rows.length]?.focus(),
      ArrowUp: () => rows.at(at <= 0 ? -1 : at - 1)?.focus(),
      Home: () => rows[0]?.focus(),
      End: () => rows.at(-1)?.focus(),
      Tab: () => this.close(),
      Escape: () => (level > 0 ? back() : this.close()),
      ArrowLeft: () => (level > 0 ? back() : this.#open?.menu.sideways?.(-1)),
      ArrowRight: () => {
        if (rows[at]?.ariaHasPopup) {
          rows[at].click();
          this.#open?.lists.at(-1)?.querySelector<HTMLElement>('button:enabled')?.focus();
        } else this.#open?.menu.sideways?.(1);
      },
    };
    const action = actions[event.key];
    if (!action) return;
    event.preventDefault();
    event.stopPropagation();
    action();
  }
}
