/**
 * The whiteboard engine. Importing this loads only types and constants; `createWhiteboardEngine` loads the engine
 * itself.
 */
export * from './cloud/cloud-folder.ts';
export * from './color.ts';
export type * from './door/actions.ts';
export type * from './door/background.ts';
export type * from './door/cloud-storage.ts';
export type * from './door/display.ts';
export type * from './door/domains.ts';
export type * from './door/editor.ts';
export type * from './door/engine.ts';
export type * from './door/file-system.ts';
export type * from './door/handle.ts';
export type * from './door/import.ts';
export type * from './door/keyboard.ts';
export { type Metadata, type ProjectUIOptions, uiOptionNames } from './door/metadata.ts';
export type * from './door/notifications.ts';
export type * from './door/pdf-preview.ts';
export type * from './door/project-context.ts';
export type * from './door/renderer.ts';
export type * from './door/selection.ts';
export type * from './door/settings.ts';
export type * from './door/slides.ts';
export type * from './door/text.ts';
export type * from './door/text-tool.ts';
export type * from './door/tool-input.ts';
export type * from './door/toolbox.ts';
export type * from './door/tools.ts';
export {
  defaultUserDrawingSettings,
  type ToolsConfiguration,
  type UserDrawingSettings,
} from './door/tools-configuration.ts';
export type * from './equations/equation-editor.ts';
export type { ExportOptions } from './export/slides.ts';
export type * from './file/file-cache.ts';
export * from './import/importer.ts';
export type { ImportLockOptions } from './import/incoming-file.ts';
export type * from './media/conversions.ts';
export type * from './media/multimedia.ts';
export type { MicrophoneHost } from './microphone.ts';
export * from './notification-types.ts';
export type { FrameRange } from './recording/clips.ts';
export type * from './recording/recording.ts';
export type { EngineSubtrack } from './recording/subtracks.ts';
export type * from './recording/track-editor.ts';
export type * from './recording/tracks.ts';
export type * from './records/index.ts';
export * from './settings.ts';
export type * from './sharing/index.ts';
export type { EngineTheme } from './theme.ts';
export * from './vocabulary.ts';
export type { EdgeInsets } from './zooming.ts';

import type { Engine } from './door/engine.ts';

export async function createWhiteboardEngine(): Promise<Engine> {
  const { Engine } = await import('./door/engine.ts');
  return new Engine();
}
