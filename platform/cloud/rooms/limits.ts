/**
 * Maximum lengths of boards (characters, as `lengthOf` counts them). A class of 60 can write 6,000 strokes each. Tests
 * lower them.
 */
export const limits = {
  board: 768 * 1024 * 1024,
  /** All boards together. Small ones may exceed it (`mayGrow`). */
  all: 2048 * 1024 * 1024,
};
