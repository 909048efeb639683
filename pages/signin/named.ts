/** The id of an element, under which tests find it too. */
export function named(id: string): { id: string; 'data-testid': string } {
  return { id, 'data-testid': id };
}
