import { number, oneOf, optional, text } from './rules.ts';

const zoomSizes = ['FULL SCREEN', 'LARGE', 'MEDIUM', 'SMALL', 'MINIMIZE'] as const;

/** Where a window stands on a panel, and how large it is. The panel keeps it among the app's own settings. */
export interface PanelPlace {
  zoomSize?: (typeof zoomSizes)[number];
  x?: number;
  y?: number;
  width?: number;
  height?: number;
  instance_id?: string;
}

/** The rules of these fields, for the table of the whole record. */
export const panelPlace = {
  zoomSize: optional(oneOf(zoomSizes, 'SMALL')),
  x: optional(number(50)),
  y: optional(number(60)),
  width: optional(number(550)),
  height: optional(number(500)),
  instance_id: optional(text('1')),
};
