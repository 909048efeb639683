import type {
  Called,
  Direction,
  identityOperations,
  telemetryOperations,
  windowOperations,
} from '#platform/panel/plugins';
import type { Celebration } from '#webcommon';
import type { Listen } from './plugins.ts';

/** Size of a floating window. */
export type Zoom = 'small' | 'medium' | 'large' | 'full';

/** The choices in the size menu. */
export type ZoomChoice = Zoom | 'minimize';

/** What an editor window edits for its floating window. */
export type Editor = 'list' | 'settings';

/**
 * The panel's program for an app. The programs do the same with different names, so each app defines how its program
 * calls things.
 */
export interface PanelProgram {
  readonly windows: Called<typeof windowOperations> & { readonly on: Listen };
  readonly identity: Called<typeof identityOperations> & { readonly on: Listen };
  readonly telemetry: Called<typeof telemetryOperations>;
  /** Name of the field with which windows tell each other that the maximum number is reached. */
  readonly maxReachedKey: string;
  /**
   * Name of the field with which windows tell each other that an editor is loading. Missing if the program doesn't need
   * it.
   */
  readonly loadingKey?: string;
  readonly zoomWords: Readonly<Record<ZoomChoice, string>>;
  /** Name of the event for a new window in the usage statistics. */
  readonly addedEvent: string;
  maxWindows(osVersion: string): number;
  add(windowId: string): Promise<{ maxWindowsReached?: boolean }>;
  zoomOf(windowId: string): Promise<Zoom | undefined>;
  setZoom(windowId: string, zoom: Zoom): Promise<unknown>;
  minimize(windowId: string): Promise<unknown>;
  /** Missing if a minimised window has no bar that could restore it. */
  restore?(windowId: string): Promise<unknown>;
  noteFirstPage(windowId: string): Promise<unknown>;
  openEditor(windowId: string, editorId: string, editor: Editor): Promise<unknown>;
  /** Fails if there is no editor. */
  closeEditor(editorId: string): Promise<unknown>;
  turnTo(windowId: string, direction: Direction): Promise<unknown>;
  celebrate(path: `public/assets/celebration/${Celebration}.json`): Promise<unknown>;
  stopCelebration?(): Promise<unknown>;
  exit(): Promise<unknown>;
}
