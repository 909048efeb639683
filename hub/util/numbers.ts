/** Returns the first of two values that is a number. */
export function fallbackNumber(a: unknown, b: unknown, fallback = 0): number {
  if (typeof a === 'number') return a;
  return typeof b === 'number' ? b : fallback;
}
