import type { Display } from '#platform/shell';
import type { FromScreen } from '#platform/shell/wire';
import { element, place } from './element.ts';
import { clock } from './system-bar.ts';

/** Covers every display until the user unlocks it. */
export class LockScreen {
  readonly #layer: HTMLElement;
  readonly #tell: (message: FromScreen) => void;
  readonly #opened: () => void;
  #covers: HTMLElement[] = [];
  #asleep = false;

  constructor(layer: HTMLElement, tell: (message: FromScreen) => void, opened: () => void) {
    this.#layer = layer;
    this.#tell = tell;
    this.#opened = opened;
  }

  get isShown(): boolean {
    return this.#covers.length > 0;
  }

  /** Simulates sleep: the displays are dark until the user wakes the machine. The main process doesn't draw this. */
  sleep(locked: boolean, displays: readonly Display[]): void {
    this.#asleep = true;
    this.#tell({ type: 'power', event: 'suspend' });
    this.draw(locked, displays);
  }

  draw(locked: boolean, displays: readonly Display[]): void {
    const wasShown = this.isShown;
    for (const cover of this.#covers) cover.remove();
    this.#covers = [];
    if (!locked && !this.#asleep) {
      if (wasShown) this.#opened();
      return;
    }
    const state = this.#asleep ? 'asleep' : 'locked';
    let left = false;
    const leave = () => {
      // The space bar causes a key event and a click, so handle only the first.
      if (left) return;
      left = true;
      if (!this.#asleep) return this.#tell({ type: 'power', event: 'unlock-screen' });
      this.#asleep = false;
      this.#tell({ type: 'power', event: 'resume' });
      this.draw(locked, displays);
    };
    this.#covers = displays.map(({ bounds }) => {
      const label =
        state === 'asleep' ? 'Asleep. Click or press a key to wake.' : 'Locked. Click or press a key to unlock.';
      const cover = element('button', { type: 'button', className: `lock ${state}`, ariaLabel: label, onclick: leave });
      cover.addEventListener('keydown', leave);
      if (state === 'locked') {
        cover.append(
          clock({ hour: 'numeric', minute: '2-digit' }),
          element('span', {}, 'Click or press a key to unlock'),
        );
      }
      place(cover, bounds);
      return cover;
    });
    this.#layer.append(...this.#covers);
    this.#covers[0]?.focus();
  }
}
