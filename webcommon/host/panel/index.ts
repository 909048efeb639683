export * from './controls/index.ts';
export * from './panel-app.ts';
export * from './panel-page.tsx';
export { logFailure } from './panel-player.ts';
export * from './panel-program.ts';
export * from './panel-window.ts';
export * from './plugins.ts';
export * from './use-active-pulse.ts';
export { editorIdOf, isEditorId, ownerIdOf } from './window-ids.ts';
