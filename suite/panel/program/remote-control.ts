import { type Direction, panelEvents } from '#platform/panel/plugins';
import { focusAfterUpdate, focusElement } from '#webcommon';
import { type FloatingWindows, isEditor, type WindowId } from './floating-windows.ts';

/** The rows of the panel's own buttons, by the side of the windows on which they lie. */
const rows: Partial<Record<Direction, string>> = { TOP: '.full-screen-tools', BOTTOM: '.dock' };

/** The panel's remote control. Its keys go to a window, or to one of the panel's own buttons. */
export const remoteControl = {
  /** Whether the last input came from it, and not from a touch. */
  isInUse: false,
};

export function noteTouch(): void {
  remoteControl.isInUse = false;
}

/** Gives the keys to another window, and notifies it. */
export function activate(windows: FloatingWindows, id: WindowId): void {
  windows.toFront(id);
  focusAfterUpdate(() => frameOf(windows, id));
  if (!isEditor(id)) {
    windows.tell(id, panelEvents.dataChange, { json: JSON.stringify({ activeWindowId: id }) });
  }
}

/** Moves the keys from a window to the next one in a direction or, if there is none, to the panel's own buttons there. */
export function turnFrom(windows: FloatingWindows, id: WindowId, direction: Direction): void {
  const next = windows.neighbour(id, direction);
  const row = rows[direction];
  if (next) activate(windows, next.id);
  else if (row) focusElement(document.querySelector<HTMLElement>(`${row} button`));
}

/** Gives the keys to the icon that starts the app. */
export function focusIcon({ app }: FloatingWindows): void {
  // The icons are hidden while a window fills the screen.
  focusAfterUpdate(() => document.querySelector<HTMLElement>(`.dock [data-app="${app}"]`));
}

/**
 * Handles a key that no window gets. The arrow keys lead from one of the panel's buttons to the next in its row, and
 * otherwise to the window in front.
 */
export function handleKey(event: KeyboardEvent, apps: readonly FloatingWindows[]): void {
  remoteControl.isInUse = true;
  const focused = document.activeElement as HTMLElement;
  // The switches beside the screen are no part of the panel.
  if (!event.key.startsWith('Arrow') || focused.closest('.switches')) return;
  event.preventDefault();
  const row = [...(focused.closest(Object.values(rows).join())?.querySelectorAll('button') ?? [])];
  const step = { ArrowLeft: -1, ArrowRight: 1 }[event.key];
  if (row.length > 0 && step) focusElement(row[row.indexOf(focused as HTMLButtonElement) + step]);
  else {
    const shown = apps.flatMap((windows) => windows.shown.map((window) => ({ windows, ...window })));
    const front = shown.sort((one, other) => other.depth - one.depth)[0];
    if (front) activate(front.windows, front.id);
    else focusIcon(apps[0]!);
  }
}

export function frameOf({ app }: FloatingWindows, id: WindowId): HTMLIFrameElement | null {
  return document.querySelector(`iframe[data-window="${app} ${id}"]`);
}
