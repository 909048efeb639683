/** Returns an element's id, also as its test id. */
export function testableId(id: string): { id: string; 'data-testid': string } {
  return { id, 'data-testid': id };
}
