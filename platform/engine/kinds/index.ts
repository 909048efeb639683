/** The kinds of object that a page may register before it opens a board. Drawings need no registration. */
export { shape } from './shape.ts';
export { isOpenShape, outlineOf } from './shape-outlines.ts';
