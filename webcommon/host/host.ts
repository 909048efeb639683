import type { StoreApi } from 'zustand/vanilla';
import type { AppMessageType, HostMessage, Remover, ValueOf } from '#common';
import type { Celebration } from '../celebration/index.ts';

/** Where a micro-app runs, as its stored settings name it. */
export const HostKind = { WEB: 'web', PANEL: 'panel', QTS: 'QTS', ZT: 'ZT' } as const;
export type HostKind = ValueOf<typeof HostKind>;

/**
 * All that a micro-app needs of the program or site that shows it. There is one binding for each kind of host, and
 * nothing else in an app asks where it runs.
 */
export interface Host<Config extends object = object> {
  readonly kind: HostKind;
  /** Three numbers with dots between them. */
  readonly version: string;
  readonly messages: HostMessages;
  readonly storage: ConfigStorage<Config>;
  readonly sounds: Sounds;
  readonly effects: Effects;
  readonly telemetry: Telemetry;
  readonly ticks: TickSource;
  /** A host that edits settings and lists in a window of its own. Elsewhere they open in the page. */
  readonly editWindow?: EditWindow;
  /** Where the host has the teacher choose a table and reads it itself; nothing when she changes her mind. */
  readonly importTable?: () => Promise<ImportedTable | undefined>;
}

export interface ImportedTable {
  fileName: string;
  /** Its fields, row by row; missing for a file that is no table. */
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

/** The settings of this window, on their way to wherever the host keeps them. */
export interface ConfigStorage<Config extends object> {
  /** Tells this window from those that are open beside it. */
  readonly windowId: number;
  /** Keeps the fields that changed. `counts` is false for what doesn't bring the next upload closer. */
  update(changes: Partial<Config>, options?: { counts?: boolean }): void;
}

/** Short sounds, each loaded before it is needed. */
export interface Sounds {
  load(names: readonly string[]): void;
  /** Plays one from its beginning. A name that wasn't loaded, such as "none", is silent. */
  play(name: string, options?: PlayOptions): void;
  pause(name: string): void;
  /** Ticks as long as a wheel turns, where the host does that by itself. */
  tick?(milliseconds: number): void;
}

export interface PlayOptions {
  /** Goes on where the sound was paused. */
  resume?: boolean;
  /** Begins again at its end, until it is paused. */
  loop?: boolean;
  onEnded?: () => void;
  /** A click in the page pauses the sound, and so does a key when it is released, save for these. */
  pausedByInputExcept?: readonly string[];
}

export interface Effects {
  /** Shows an animation until its time is up, `stop` is called or another one starts. */
  celebrate(celebration: Celebration, milliseconds: number): void;
  stop(): void;
  /** The animation that the page has to draw itself; a host that draws them names none. */
  readonly shown: StoreApi<{ celebration?: Celebration }>;
  /** Where the host writes texts over the window; without it the page does. */
  phrases?: Phrases;
}

export interface Phrases {
  /** By the file name of the choice. */
  preview(phrase: string): void;
  /** At the end of a countdown, together with its celebration. */
  announce(phrase: string, celebration: Celebration | undefined): void;
}

export interface Telemetry {
  track(eventName: string, properties?: Readonly<Record<string, unknown>>): void;
}

/** Calls back again and again, also while the window is covered. What time it is, only the clock says. */
export interface TickSource {
  every(milliseconds: number, tick: () => void): Remover;
}
