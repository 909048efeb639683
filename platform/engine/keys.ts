/** State of the keys that matter to the engine. The host reports them. */
export const noKeysHeld = {
  isAltPressed: false,
  isControlPressed: false,
  isCommandPressed: false,
  isSpacePressed: false,
  isShiftPressed: false,
  /** Whether the host has switched the tool modifier on. */
  isToolModifierSelected: false,
};
export type Keys = typeof noKeysHeld;
