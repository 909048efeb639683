/** Returns an element's id, also as its test id. */
export function named(id: string): { id: string; 'data-testid': string } {
  return { id, 'data-testid': id };
}
