/** Lets the teacher choose which pages of a document come on the board. */
export function PagePicker() {
  return null;
}
