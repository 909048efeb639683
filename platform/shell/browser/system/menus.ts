import type { Point } from '#common';
import type { MenuItem, MenuRole, Menus } from '#platform/shell';
import type { DrawnMenuItem } from '#platform/shell/wire';
import type { SuiteApplication } from '../application.ts';
import type { DesktopState } from '../desktop/desktop-state.ts';
import { defaultMenu, menuRoles, type RoleEntry } from './menu-roles.ts';

type MenuName = 'application' | 'dock' | 'devices' | 'open';

/** The menus of the suite. The screen draws them, and sends back the number of the chosen entry. */
export class VirtualMenus implements Menus {
  readonly #desktop: DesktopState;
  readonly #roles: Record<MenuRole, RoleEntry>;
  readonly #defaultMenu: readonly MenuItem[] | undefined;
  readonly #choices = new Map<number, MenuItem>();
  readonly #drawn: Partial<Record<MenuName, readonly DrawnMenuItem[]>> = {};
  #lastChoice = 0;
  /** Called when a menu opens at a point. */
  onPopUp: (items: readonly DrawnMenuItem[], at: Point) => void = () => {};
  /** Called when the user chooses the system's "About" entry. */
  onAbout: () => void = () => {};

  constructor(desktop: DesktopState, application: SuiteApplication) {
    this.#desktop = desktop;
    this.#roles = menuRoles(desktop, application, () => this.onAbout());
    this.#defaultMenu = defaultMenu(desktop.platform, application.name);
    this.#replace('application', this.#defaultMenu);
  }

  get application(): readonly DrawnMenuItem[] | undefined {
    return this.#drawn.application;
  }

  get dock(): readonly DrawnMenuItem[] | undefined {
    return this.#drawn.dock;
  }

  get devices(): readonly DrawnMenuItem[] | undefined {
    return this.#drawn.devices;
  }

  setApplicationMenu(items: readonly MenuItem[] | undefined): void {
    this.#replace('application', items ?? this.#defaultMenu);
    this.#desktop.changes.emit('desktop');
  }

  setDockMenu(items: readonly MenuItem[] | undefined): void {
    this.#replace('dock', items);
    this.#desktop.changes.emit('desktop');
  }

  /** Sets the menu with which the user operates simulated devices. */
  setDevicesMenu(items: readonly MenuItem[]): void {
    this.#replace('devices', items);
    this.#desktop.changes.emit('desktop');
  }

  openAt(items: readonly MenuItem[], at: Point): void {
    const drawn = this.#replace('open', items);
    if (drawn) this.onPopUp(drawn, at);
  }

  choose(choice: number): void {
    const item = this.#choices.get(choice);
    if (!item || item.enabled === false || item.visible === false) return;
    if (item.click) item.click();
    else if (item.role) this.#roles[item.role].run?.();
  }

  #replace(menu: MenuName, items: readonly MenuItem[] | undefined): readonly DrawnMenuItem[] | undefined {
    for (const item of this.#drawn[menu] ?? []) this.#forget(item);
    const drawn = items?.map((item) => this.#draw(item));
    this.#drawn[menu] = drawn;
    return drawn;
  }

  #draw(item: MenuItem): DrawnMenuItem {
    this.#lastChoice += 1;
    const choice = this.#lastChoice;
    this.#choices.set(choice, item);
    const { run: _run, ...known } = item.role ? this.#roles[item.role] : {};
    const { click: _click, submenu, ...shown } = { label: '', ...known, ...item };
    return { ...shown, choice, ...(submenu && { submenu: submenu.map((inner) => this.#draw(inner)) }) };
  }

  #forget(item: DrawnMenuItem): void {
    this.#choices.delete(item.choice);
    for (const inner of item.submenu ?? []) this.#forget(inner);
  }
}
