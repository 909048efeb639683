/** The keys that the engine must know of; the host tells it. */
export const releasedKeys = {
  isAltPressed: false,
  isControlPressed: false,
  isCommandPressed: false,
  isSpacePressed: false,
  isShiftPressed: false,
  /** Whether the host has switched the tool modifier on. */
  isToolModifierSelected: false,
};
export type Keys = typeof releasedKeys;
