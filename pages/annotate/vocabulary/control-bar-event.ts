import type { TelemetryParams, ValueOf } from '#common';

/** The bar's usage events. */
export const ControlBarEvent = {
  PEN_CLICKED: 'Pen Clicked',
  PENCIL_CLICKED: 'Pencil Clicked',
  HIGHLIGHTER_CLICKED: 'Highlighter Clicked',
  ERASER_CLICKED: 'Eraser Clicked',
  PEN_SIZE: 'Pen Size',
  PENCIL_SIZE: 'Pencil Size',
  HIGHLIGHTER_SIZE: 'Highlighter Size',
  ERASER_SIZE: 'Eraser Size',
  PEN_COLOR: 'Pen Color',
  PENCIL_COLOR: 'Pencil Color',
  HIGHLIGHTER_COLOR: 'Highlighter Color',
  PEN_OPTION_COLOR_CHANGED: 'Pen Option Color Changed',
  PENCIL_OPTION_COLOR_CHANGED: 'Pencil Option Color Changed',
  HIGHLIGHTER_OPTION_COLOR_CHANGED: 'Highlighter Option Color Changed',
  ERASE_ALL_CLICKED: 'Erase All Clicked',
  HIDE_SHOW: 'Hide/Show',
  ANNOTATIONS_SAVED: 'Annotations Saved',
  UNDO_CLICKED: 'Undo Clicked',
  REDO_CLICKED: 'Redo Clicked',
  MENU_MODE: 'Menu Mode',
  MENU_POSITION: 'Menu Position',
  OPEN_ANNOTATE: 'Open Annotate',
} as const;
export type ControlBarEvent = ValueOf<typeof ControlBarEvent>;

export type Track = (eventName: string, properties: TelemetryParams) => void;

export function sendControlBarEvent(
  eventName: ControlBarEvent,
  track: Track | undefined,
  properties: TelemetryParams = {},
): void {
  track?.(eventName, { ...properties, 'App Name': 'Annotate' });
}
