/** The controls of the sounds and films on the board, each beside its object. */
export function MediaControls() {
  return null;
}
