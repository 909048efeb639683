import { createStore } from 'zustand/vanilla';
import type { Remover } from '#common';
import { panelEvents } from '#platform/panel/plugins';
import type { Celebration, Effects, Phrases, PlayOptions, Sounds } from '#webcommon';
import type { PanelProgram } from './panel-program.ts';

/** Sounds that the panel plays for a window, one at a time. Only names from the app's own lists are passed on. */
export class PanelSounds implements Sounds {
  readonly #windows: PanelProgram['windows'];
  readonly #windowId: string;
  readonly #known = new Set<string>();
  #playing: { name: string; stopListening: Remover } | undefined;

  constructor(windows: PanelProgram['windows'], windowId: string) {
    this.#windows = windows;
    this.#windowId = windowId;
  }

  load(names: readonly string[]): void {
    for (const name of names) this.#known.add(name);
  }

  play(name: string, { loop = false, pausedByInputExcept }: PlayOptions = {}): void {
    if (!this.#known.has(name)) return;
    this.#playing?.stopListening();
    const windowId = this.#windowId;
    const path = `public/assets/sounds/${name}.mp3`;
    this.#windows.playSound({ windowId, path, loop }).catch(logFailure);
    this.#playing = { name, stopListening: pausedByInputExcept ? this.#pauseOnTouchOutside(name) : () => {} };
  }

  pause(name: string): void {
    if (this.#playing?.name !== name) return;
    this.#playing.stopListening();
    this.#playing = undefined;
    this.#windows.stopSound({ windowId: this.#windowId }).catch(logFailure);
  }

  #pauseOnTouchOutside(name: string): Remover {
    const windowId = this.#windowId;
    this.#windows.subscribeOutsideClickEvent({ windowId }).catch(logFailure);
    return this.#windows.on(panelEvents.outsideClick, () => this.pause(name));
  }
}

export class PanelEffects implements Effects {
  readonly shown = createStore<{ celebration?: Celebration }>(() => ({}));
  readonly #program: PanelProgram;
  phrases?: Phrases;

  constructor(program: PanelProgram) {
    this.#program = program;
  }

  celebrate(celebration: Celebration): void {
    this.#program.celebrate(`public/assets/celebration/${celebration}.json`).catch(logFailure);
  }

  stop(): void {
    this.#program.stopCelebration?.().catch(logFailure);
  }
}

export function logFailure(error: unknown): void {
  console.warn('The panel did not do what the app asked for:', error);
}
