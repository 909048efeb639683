import type { Size } from '#common';
import type { DisplayChange, FromScreen } from '#platform/shell/wire';
import type { SuiteApplication } from './application.ts';
import type { DesktopState } from './desktop/desktop-state.ts';
import type { VirtualWindow } from './desktop/window.ts';
import type { DeveloperTools } from './system/developer-tools.ts';
import type { VirtualMenus } from './system/menus.ts';
import type { OtherApplications } from './system/other-applications.ts';
import type { VirtualPower } from './system/power.ts';
import type { ScreenQuestions } from './system/screen-questions.ts';
import type { SystemBrowser } from './system/system-browser.ts';
import type { VirtualTrays } from './system/trays.ts';

export interface UserInputParts {
  desktop: DesktopState;
  application: SuiteApplication;
  menus: VirtualMenus;
  trays: VirtualTrays;
  power: VirtualPower;
  /** Whether the first display takes the size of the screen that draws it. */
  followScreenSize: boolean;
  browser: SystemBrowser;
  developerTools: DeveloperTools;
  questions: ScreenQuestions;
  others: OtherApplications;
}

type Actions = { [Type in FromScreen['type']]: (action: Extract<FromScreen, { type: Type }>) => void };

/** Applies the user's actions on the screen to the desktop. */
export class UserInput {
  readonly #parts: UserInputParts;
  readonly #actions: Actions;

  constructor(parts: UserInputParts) {
    this.#parts = parts;
    const { desktop, application, menus, trays, power, browser, developerTools, others, questions } = parts;
    this.#actions = {
      hello: ({ size }) => this.#takeScreenSize(size),
      viewport: ({ size }) => this.#takeScreenSize(size),
      'press-window': ({ id }) => this.#press(desktop.byId(id)),
      'press-desktop': () => desktop.clearFocus(),
      move: ({ id, bounds: { x, y }, done }) => {
        const window = desktop.byId(id);
        if (window?.traits().movable) window.setBounds({ x, y });
        // The display may have been removed while the window was being dragged to it.
        if (done) window?.bringBack();
      },
      resize: ({ id, bounds, edge, done }) => desktop.byId(id)?.resizeByHand(bounds, edge, done),
      button: ({ id, button }) => this.#pressButton(desktop.byId(id), button),
      taskbar: ({ id }) => (id === undefined ? this.#pressSuite() : this.#pressTaskbar(desktop.byId(id))),
      tray: ({ id, button, control, bounds }) => trays.press(id, button, { control, bounds }),
      choose: ({ choice }) => menus.choose(choice),
      cursor: ({ at }) => desktop.displays.moveCursor(at),
      displays: ({ change }) => this.#changeDisplays(change),
      power: ({ event }) => {
        power.tell(event);
        desktop.changes.emit('desktop');
      },
      'dismiss-notification': () => application.notify(undefined),
      notes: () => void others.open({ title: 'Notes' }),
      browse: ({ window, address }) => browser.go(desktop.byId(window), address),
      'go-back': ({ window }) => browser.goBack(desktop.byId(window)),
      'run-script': ({ window, script }) => developerTools.run(desktop.byId(window), script),
      answer: (message) => questions.receive(message),
      refusal: (message) => questions.receive(message),
    };
  }

  handle(action: FromScreen): void {
    const act = this.#actions[action.type] as (action: FromScreen) => void;
    this.#parts.desktop.eventQueue.batch(() => act(action));
  }

  /** Handles a press on a window. If a dialog blocks it, that one gets the focus. */
  #press(window: VirtualWindow | undefined): void {
    if (!window) return;
    const dialog = this.#parts.desktop.modalChildOf(window);
    dialog?.flash(true);
    this.#parts.desktop.focus(dialog ?? window);
  }

  #pressButton(window: VirtualWindow | undefined, button: 'close' | 'minimize' | 'zoom'): void {
    if (!window) return;
    const { closable, minimizable } = window.traits();
    if (button === 'close' && closable) window.close();
    if (button === 'minimize' && minimizable) window.minimize();
    if (button === 'zoom') window.zoom();
  }

  /**
   * Handles a press on a window's taskbar button: brings the window to the front, or minimizes it if it is there
   * already.
   */
  #pressTaskbar(window: VirtualWindow | undefined): void {
    if (!window?.traits().enabled) return;
    if (window.isMinimized()) window.restore();
    else if (window.isFocused() && window.traits().minimizable) window.minimize();
    else window.focus();
  }

  /** Handles a press on the suite's own button: macOS activates the application, Windows starts the program again. */
  #pressSuite(): void {
    const { desktop, application } = this.#parts;
    if (desktop.platform === 'darwin') {
      desktop.activate(desktop.suiteProcessId);
      desktop.eventQueue.add(() => application.emit('activate'));
    } else desktop.eventQueue.add(() => application.emit('second-instance', application.argv.slice(0, 1)));
  }

  #takeScreenSize(size: Size): void {
    const { desktop, followScreenSize } = this.#parts;
    if (followScreenSize) this.#changeDisplays({ kind: 'resize', id: desktop.displays.primary().id, size });
  }

  #changeDisplays(change: DisplayChange): void {
    const { desktop } = this.#parts;
    desktop.displays.apply(change);
    for (const window of desktop.windows()) window.fitToDisplays();
    desktop.changes.emit('desktop');
  }
}
