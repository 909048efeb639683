import type { WhiteboardMessageId } from '#i18n/whiteboard';

export interface NamedColor {
  color: string;
  name: WhiteboardMessageId;
}

/** The colours of pens, pencils and text, from dark to light. */
export const inks: readonly NamedColor[] = [
  { color: '#000000', name: 'color.black' },
  { color: '#747474', name: 'color.grey' },
  { color: '#cb2a2a', name: 'color.red' },
  { color: '#eb6a00', name: 'color.orange' },
  { color: '#f2b705', name: 'color.yellow' },
  { color: '#2e9e3f', name: 'color.green' },
  { color: '#0a9c9c', name: 'color.teal' },
  { color: '#1573d4', name: 'color.blue' },
  { color: '#7d3f98', name: 'color.purple' },
  { color: '#d9469a', name: 'color.pink' },
];

/** The colours of highlighters, which let the writing shine through. */
export const markers: readonly NamedColor[] = [
  { color: '#fff14d', name: 'color.yellow' },
  { color: '#8bee5d', name: 'color.green' },
  { color: '#66dcff', name: 'color.blue' },
  { color: '#ff94d6', name: 'color.pink' },
  { color: '#ffbe5c', name: 'color.orange' },
  { color: '#cfa4ff', name: 'color.purple' },
];

/** Thicknesses in the units of a slide, from fine to broad. */
export const lineSizes = [2, 4, 8, 16] as const;
/** A highlighter draws 2.5 times as wide, so that the second size covers one line of text. */
export const markerSizes = [8, 12, 20, 32] as const;
export const eraserSizes = [16, 32, 64, 120] as const;

export const sizeNames = ['size.fine', 'size.medium', 'size.broad', 'size.veryBroad'] as const;
