/** A name for a sentence that may run the other way. */
export function isolated(name: string): string {
  return `\u2068${name}\u2069`;
}
