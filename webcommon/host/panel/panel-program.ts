import type {
  Called,
  Direction,
  identityOperations,
  telemetryOperations,
  windowOperations,
} from '#platform/panel/plugins';
import type { Celebration } from '#webcommon';
import type { Listen } from './plugins.ts';

/** How large a floating window is. */
export type Zoom = 'small' | 'medium' | 'large' | 'full';

/** Also what is no size. */
export type ZoomChoice = Zoom | 'minimize';

/** What a window of its own edits for another one. */
export type Editor = 'list' | 'settings';

/**
 * The panel has a program for each app. They do the same under names of their own, so each app says here how its program
 * calls things.
 */
export interface PanelProgram {
  readonly windows: Called<typeof windowOperations> & { readonly on: Listen };
  readonly identity: Called<typeof identityOperations> & { readonly on: Listen };
  readonly telemetry: Called<typeof telemetryOperations>;
  /** How the windows tell each other that there can be no more. */
  readonly maxReachedKey: string;
  /** How its windows tell each other that an editor loads, and that it stands; without it nobody needs to know. */
  readonly loadingKey?: string;
  readonly zoomWords: Readonly<Record<ZoomChoice, string>>;
  /** What the usage statistics call one more window. */
  readonly addedEvent: string;
  maxWindows(osVersion: string): number;
  add(windowId: string): Promise<{ maxWindowsReached?: boolean }>;
  zoomOf(windowId: string): Promise<Zoom | undefined>;
  setZoom(windowId: string, zoom: Zoom): Promise<unknown>;
  minimize(windowId: string): Promise<unknown>;
  /** Where a minimised window keeps a bar that brings it back. */
  restore?(windowId: string): Promise<unknown>;
  noteFirstPage(windowId: string): Promise<unknown>;
  openEditor(windowId: string, editorId: string, editor: Editor): Promise<unknown>;
  /** Fails when there is none. */
  closeEditor(editorId: string): Promise<unknown>;
  turnTo(windowId: string, direction: Direction): Promise<unknown>;
  celebrate(path: `public/assets/celebration/${Celebration}.json`): Promise<unknown>;
  stopCelebration?(): Promise<unknown>;
  exit(): Promise<unknown>;
}
