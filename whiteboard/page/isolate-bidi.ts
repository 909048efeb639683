/** Isolates a name from the text around it, which may have the other direction. */
export function isolateBidi(name: string): string {
  return `\u2068${name}\u2069`;
}
