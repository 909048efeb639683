import type { Size } from '#common';
import type { DisplayChange, FromScreen } from '#platform/shell/wire';
import type { DeskApplication } from './application.ts';
import type { Desk } from './desk/desk.ts';
import type { DeskWindow } from './desk/window.ts';
import type { SystemBrowser } from './system/browser.ts';
import type { DeskMenus } from './system/menus.ts';
import type { DeskPower } from './system/power.ts';
import type { DeskTrays } from './system/trays.ts';

export interface Reach {
  desk: Desk;
  application: DeskApplication;
  menus: DeskMenus;
  trays: DeskTrays;
  power: DeskPower;
  /** Whether the first display takes the size of the screen that draws it. */
  followScreenSize: boolean;
  browser: SystemBrowser;
}

type Actions = { [Type in FromScreen['type']]: (action: Extract<FromScreen, { type: Type }>) => void };

/** What the person before the screen does to the desktop. */
export class Person {
  readonly #reach: Reach;
  readonly #actions: Actions;

  constructor(reach: Reach) {
    this.#reach = reach;
    const { desk, menus, trays, power, browser } = reach;
    this.#actions = {
      hello: ({ size }) => this.#takeScreenSize(size),
      viewport: ({ size }) => this.#takeScreenSize(size),
      'press-window': ({ id }) => this.#press(desk.byId(id)),
      'press-desktop': () => desk.clearFocus(),
      move: ({ id, bounds: { x, y } }) => {
        const window = desk.byId(id);
        if (window?.traits().movable) window.setBounds({ x, y });
      },
      resize: ({ id, bounds, edge, done }) => desk.byId(id)?.resizeByHand(bounds, edge, done),
      button: ({ id, button }) => this.#pressButton(desk.byId(id), button),
      taskbar: ({ id }) => (id === undefined ? this.#pressDock() : this.#pressTaskbar(desk.byId(id))),
      tray: ({ id, button, control, bounds }) => trays.press(id, button, { control, bounds }),
      choose: ({ choice }) => menus.choose(choice),
      cursor: ({ at }) => desk.displays.moveCursor(at),
      displays: ({ change }) => this.#changeDisplays(change),
      power: ({ event }) => {
        power.tell(event);
        desk.changes.emit('desktop');
      },
      browse: ({ window, address }) => browser.go(desk.byId(window), address),
      // Answers to questions that this desktop doesn't ask yet.
      'save-dialog': () => {},
      capture: () => {},
    };
  }

  do(action: FromScreen): void {
    const act = this.#actions[action.type] as (action: FromScreen) => void;
    this.#reach.desk.announcer.change(() => act(action));
  }

  /** A press on a blocked window goes to the dialog that blocks it. */
  #press(window: DeskWindow | undefined): void {
    if (!window) return;
    const dialog = this.#reach.desk.modalChildOf(window);
    dialog?.flash(true);
    this.#reach.desk.focus(dialog ?? window);
  }

  #pressButton(window: DeskWindow | undefined, button: 'close' | 'minimize' | 'zoom'): void {
    if (!window) return;
    const { closable, minimizable } = window.traits();
    if (button === 'close' && closable) window.close();
    if (button === 'minimize' && minimizable) window.minimize();
    if (button === 'zoom') window.zoom();
  }

  /** A window's button in the taskbar: forward, or out of the way when it is in front already. */
  #pressTaskbar(window: DeskWindow | undefined): void {
    if (!window) return;
    if (window.isMinimized()) window.restore();
    else if (window.isFocused() && window.traits().minimizable) window.minimize();
    else window.focus();
  }

  #pressDock(): void {
    const { desk, application } = this.#reach;
    desk.activate(desk.suiteProcessId);
    desk.announcer.say(() => application.emit('activate'));
  }

  #takeScreenSize(size: Size): void {
    const { desk, followScreenSize } = this.#reach;
    if (followScreenSize) this.#changeDisplays({ kind: 'resize', id: desk.displays.primary().id, size });
  }

  #changeDisplays(change: DisplayChange): void {
    const { desk } = this.#reach;
    desk.displays.apply(change);
    for (const window of desk.windows()) window.fitToDisplays();
    desk.changes.emit('desktop');
  }
}
