import type { StoreApi } from 'zustand/vanilla';
import type { AppMessageType, HostMessage, Remover, ValueOf } from '#common';
import type { Celebration } from '../celebration/index.ts';

/** The program that a micro-app runs in, as stored settings name it. */
export const HostKind = { WEB: 'web', PANEL: 'panel', QTS: 'QTS', ZT: 'ZT' } as const;
export type HostKind = ValueOf<typeof HostKind>;

/**
 * Everything that a micro-app needs from the program or web site around it. There is one implementation for each kind
 * of host, and nothing else in an app depends on where it runs.
 */
export interface Host<Config extends object = object> {
  readonly kind: HostKind;
  /** Three numbers separated by dots. */
  readonly version: string;
  readonly messages: HostMessages;
  readonly storage: ConfigStorage<Config>;
  readonly sounds: Sounds;
  readonly effects: Effects;
  readonly telemetry: Telemetry;
  readonly ticks: TickSource;
  /** Only for hosts that edit settings and lists in a separate window. Others do it in the page. */
  readonly editWindow?: EditWindow;
  /**
   * Lets the teacher choose a table, which the host reads. Returns undefined if she cancels. Missing if the page reads
   * tables itself.
   */
  readonly importTable?: () => Promise<ImportedTable | undefined>;
}

export interface ImportedTable {
  fileName: string;
  /** The cells, row by row. Missing if the file isn't a table. */
  entries?: readonly string[];
}

export interface EditWindow {
  open(surface: 'list' | 'settings'): void;
  close(): void;
}

export interface HostMessages {
  send(type: AppMessageType): void;
  listen(listener: (message: HostMessage) => void): Remover;
}

/** Saves the settings of this window wherever the host keeps them. */
export interface ConfigStorage<Config extends object> {
  /** Unique among the open windows. */
  readonly windowId: number;
  /** Saves the changed fields. `counts` is false for changes that don't bring the next upload closer. */
  update(changes: Partial<Config>, options?: { counts?: boolean }): void;
}

/** Short sounds, which must be loaded before they are played. */
export interface Sounds {
  load(names: readonly string[]): void;
  /** Plays a sound from its beginning. Does nothing for a name that wasn't loaded, such as "none". */
  play(name: string, options?: PlayOptions): void;
  pause(name: string): void;
  /** Ticks while a wheel turns. Missing if the page has to play the ticks itself. */
  tick?(milliseconds: number): void;
}

export interface PlayOptions {
  /** Continues where the sound was paused. */
  resume?: boolean;
  /** Repeats the sound until it is paused. */
  loop?: boolean;
  onEnded?: () => void;
  /** Clicks and released keys pause the sound, except for these keys. */
  pausedByInputExcept?: readonly string[];
}

export interface Effects {
  /** Shows an animation until its time is up, `stop` is called or another one starts. */
  celebrate(celebration: Celebration, milliseconds: number): void;
  stop(): void;
  /** The animation that the page has to draw. Always empty if the host draws them itself. */
  readonly shown: StoreApi<{ celebration?: Celebration }>;
  /** Missing if the page has to show end phrases itself. */
  phrases?: Phrases;
}

export interface Phrases {
  /** `phrase` is the file name of the choice. */
  preview(phrase: string): void;
  /** Called at the end of a countdown. Shows the phrase and the celebration until the time is up. */
  announce(phrase: string, celebration: Celebration | undefined, milliseconds: number): void;
}

export interface Telemetry {
  track(eventName: string, properties?: Readonly<Record<string, unknown>>): void;
}

/**
 * Calls a function repeatedly, even while the window is covered. Ticks may be late, so read the time from the clock.
 */
export interface TickSource {
  every(milliseconds: number, tick: () => void): Remover;
}
