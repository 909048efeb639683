import { createStore } from 'zustand/vanilla';
import type { MicroAppName } from '#common';
import { isCelebration, PageEffects } from '#webcommon';

/** How long previews and messages are shown. */
const PREVIEW = 5000;

/** Plays sounds and shows celebrations for the windows of one app, from the app's own files. */
export class Player {
  readonly effects = new PageEffects();
  /** Texts over the windows: the phrase at the end of a countdown, and messages of the panel itself. */
  readonly texts = createStore<{ phrase: string; notice: string }>(() => ({ phrase: '', notice: '' }));
  readonly #folder: string;
  readonly #ends: { [place in 'phrase' | 'notice']?: ReturnType<typeof setTimeout> } = {};
  readonly #sounds = new Map<string, HTMLAudioElement>();
  /** Everything that was played and shown, the latest last. */
  readonly played: string[] = [];

  constructor(app: MicroAppName) {
    this.#folder = `${appOrigin(app)}/`;
  }

  play(windowId: string, path: string, loop: boolean): void {
    this.stop(windowId);
    this.played.push(path);
    const sound = new Audio(this.addressOf(path));
    sound.loop = loop;
    this.#sounds.set(windowId, sound);
    sound.play().catch((error) => {
      if (error.name !== 'AbortError') console.warn(`The panel can't play ${path}: ${error.message}`);
    });
  }

  stop(windowId: string): void {
    this.#sounds.get(windowId)?.pause();
    this.#sounds.delete(windowId);
  }

  /** Previews hide by themselves. The end of a countdown is shown until the app hides it. */
  celebrate(path: string, isPreview = true): void {
    this.played.push(path);
    const name = /([^/]+)\.json$/.exec(path)?.[1] ?? '';
    if (isCelebration(name)) this.effects.celebrate(name, isPreview ? PREVIEW : undefined);
  }

  say(text: string, place: 'phrase' | 'notice' = 'phrase', isPreview = true): void {
    clearTimeout(this.#ends[place]);
    this.texts.setState({ [place]: text });
    if (isPreview) this.#ends[place] = setTimeout(() => this.texts.setState({ [place]: '' }), PREVIEW);
  }

  addressOf(path: string): string {
    return this.#folder + path.replace(/^public\//, '');
  }
}

/** Each app has an origin of its own in the panel's program. */
export function appOrigin(app: MicroAppName): string {
  return `${location.protocol}//${app.toLowerCase()}.panel.cloud.localhost:${location.port}`;
}
