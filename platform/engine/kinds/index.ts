/** The kinds of object that a page may register before it opens a board. Drawings need no registration. */
export type { Drawing, Kind } from './kind.ts';
