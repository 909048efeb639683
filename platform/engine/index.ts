/**
 * The whiteboard engine. Importing this loads only types and constants; `createWhiteboardEngine` loads the engine
 * itself.
 */

export type * from './api/actions.ts';
export type * from './api/background.ts';
export type * from './api/cloud-storage.ts';
export type * from './api/display.ts';
export type * from './api/domains.ts';
export type * from './api/editor.ts';
export type * from './api/engine.ts';
export type * from './api/file-system.ts';
export type * from './api/handle.ts';
export type * from './api/import.ts';
export type * from './api/keyboard.ts';
export { type Metadata, type ProjectUIOptions, uiOptionNames } from './api/metadata.ts';
export type * from './api/notifications.ts';
export type * from './api/pdf-preview.ts';
export type * from './api/project-context.ts';
export type * from './api/renderer.ts';
export type * from './api/selection.ts';
export type * from './api/settings.ts';
export type * from './api/slides.ts';
export type * from './api/text.ts';
export type * from './api/text-tool.ts';
export type * from './api/tool-input.ts';
export type * from './api/toolbox.ts';
export type * from './api/tools.ts';
export {
  defaultUserDrawingSettings,
  type ToolsConfiguration,
  type UserDrawingSettings,
} from './api/tools-configuration.ts';
export * from './cloud/cloud-folder.ts';
export * from './color.ts';
export type { Edit, NamedObject } from './editing/edit.ts';
export type * from './equations/equation-editor.ts';
export type { ExportOptions } from './export/slides.ts';
export type * from './file/file-cache.ts';
export * from './import/importer.ts';
export type { ImportLockOptions } from './import/incoming-file.ts';
export type * from './media/conversions.ts';
export type * from './media/multimedia.ts';
export * from './notification-types.ts';
export { runInSlices } from './progress.ts';
export type { FrameRange } from './recording/clips.ts';
export type * from './recording/recording.ts';
export type { EngineSubtrack } from './recording/subtracks.ts';
export type * from './recording/track-editor.ts';
export type * from './recording/tracks.ts';
export type * from './records/index.ts';
export * from './settings.ts';
export type * from './sharing/index.ts';
export { UnreachableRoomError } from './sharing/unreachable-room-error.ts';
export type { EngineTheme } from './theme.ts';
export * from './tool-behaviors.ts';
export * from './vocabulary.ts';
export type { EdgeInsets } from './zooming.ts';

import type { Engine } from './api/engine.ts';

export async function createWhiteboardEngine(): Promise<Engine> {
  const { Engine } = await import('./api/engine.ts');
  return new Engine();
}
