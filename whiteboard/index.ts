/** The whiteboard: the facade over the engine, its modules, and the canvas to draw on. */
export {
  ActionsNotification,
  BackgroundPattern,
  BackgroundPatternLine,
  CutOutMode,
  colorToHex,
  DocumentImportMode,
  DrawSplitMode,
  type EdgeInsets,
  EditorMode,
  EditorNotification,
  type EngineColor,
  hexToColor,
  type ImportLockOptions,
  LaserPointerType,
  LineType,
  MeasurementSystem,
  MinimapDisplayMode,
  MinimapPosition,
  NotificationDomain,
  PencilHardness,
  PlaceholderType,
  ProjectOrientation,
  ProjectRatio,
  RecordingRate,
  ShapeBorderStyle,
  ShapeEndCapType,
  ShapeType,
  TextAlignment,
  TrackChangeType,
  type UserDrawingSettings,
  UserWorkspace,
  WhiteboardObjectType,
  WhiteboardTool,
} from '#platform/engine';
export * from './canvas/screen-size-watcher.ts';
export * from './canvas/whiteboard-canvas.tsx';
export * from './edited-objects.ts';
export * from './hotkeys.ts';
export { HotkeyAction } from './hotkeys.ts';
export * from './localizable-strings.ts';
export * from './microphone-service.ts';
export * from './modules/actions.ts';
export * from './modules/clipboard.ts';
export * from './modules/collaboration.ts';
export * from './modules/cursor.ts';
export * from './modules/document-preview.ts';
export * from './modules/editor.ts';
export * from './modules/equation-editor.ts';
export * from './modules/following.ts';
export * from './modules/import.ts';
export * from './modules/keyboard.ts';
export * from './modules/metadata.ts';
export * from './modules/multimedia.ts';
export * from './modules/page-range.ts';
export { sanitizeNameString } from './modules/project-name.ts';
export * from './modules/recording.ts';
export * from './modules/renderer.ts';
export * from './modules/settings.ts';
export * from './modules/slide-background.ts';
export * from './modules/slides.ts';
export * from './modules/subtrack.ts';
export * from './modules/text-editor.ts';
export * from './modules/tool-configuration.ts';
export * from './modules/tracks.ts';
export * from './modules/visibility.ts';
export * from './modules/voice-chat.ts';
export { convertLegacyLessonIfNeeded } from './older-lessons.ts';
export type { WhiteboardTheme } from './theme.ts';
export * from './whiteboard-sdk.ts';
export * from './whiteboard-tools.ts';
