/** Takes the files that are dropped on the board. */
export function DropZone() {
  return null;
}
