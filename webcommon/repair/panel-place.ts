import { number, oneOf, optional, text } from './rules.ts';

const zoomSizes = ['FULL SCREEN', 'LARGE', 'MEDIUM', 'SMALL', 'MINIMIZE'] as const;

/** Position and size of a window on a panel, which are stored with the app's settings. */
export interface PanelPlace {
  zoomSize?: (typeof zoomSizes)[number];
  x?: number;
  y?: number;
  width?: number;
  height?: number;
  instance_id?: string;
}

/** Rules for these fields. */
export const panelPlace = {
  zoomSize: optional(oneOf(zoomSizes, 'SMALL')),
  x: optional(number(50)),
  y: optional(number(60)),
  width: optional(number(550)),
  height: optional(number(500)),
  instance_id: optional(text('1')),
};
