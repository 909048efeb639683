import { type Rect, type Remover, sameRect } from '#common';
import { type Display, type ShellWindow, shell } from '#platform/shell';

/** Widgets that cover a whole display, such as a curtain. They still cover it when the display changes. */
export class OverlayWindows {
  readonly #displays = new Map<ShellWindow, number>();
  #removers: readonly Remover[] = [];

  add(window: ShellWindow): void {
    this.#cover(window, nearestDisplay(window));
    window.once('closed', () => this.#forget(window));
    if (this.#removers.length > 0) return;
    const { displays } = shell();
    const follow = () => this.#followDisplays();
    this.#removers = [
      displays.on('metrics-changed', follow),
      displays.on('added', follow),
      displays.on('removed', follow),
    ];
  }

  /** Moves the overlays to another display. */
  moveTo(display: Display): void {
    for (const window of this.#displays.keys()) this.#cover(window, display);
  }

  stop(): void {
    for (const remove of this.#removers) remove();
    this.#removers = [];
    this.#displays.clear();
  }

  #followDisplays(): void {
    const displays = shell().displays.all();
    for (const [window, displayId] of this.#displays) {
      this.#cover(window, displays.find(({ id }) => id === displayId) ?? nearestDisplay(window));
    }
  }

  #cover(window: ShellWindow, display: Display): void {
    this.#displays.set(window, display.id);
    window.setBounds(coveringBounds(display));
  }

  #forget(window: ShellWindow): void {
    this.#displays.delete(window);
    if (this.#displays.size === 0) this.stop();
  }
}

/** Leaves out one pixel if there is no taskbar: a window that fills its display would count as full screen. */
function coveringBounds({ bounds, workArea }: Display): Rect {
  return sameRect(bounds, workArea) ? { ...workArea, height: Math.max(0, workArea.height - 1) } : workArea;
}

function nearestDisplay(window: ShellWindow): Display {
  const { x, y } = window.bounds();
  return shell().displays.nearest({ x: x + 1, y: y + 1 });
}
