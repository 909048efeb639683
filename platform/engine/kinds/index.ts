/** The kinds of object that a page may register. Strokes and fills are always there. */
export { shape } from './shape.ts';
export { isOpenShape, outlineOf } from './shape-outlines.ts';
