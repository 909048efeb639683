export { type AnnotatePatch, annotateController } from './annotate-controller.ts';
export * from './annotate-store.ts';
export type { ColorsState } from './colors-slice.ts';
export type { AnnotateTheme } from './controls-slice.ts';
export type { ScreenshotSource } from './dialogs-slice.ts';
