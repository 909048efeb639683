/** Whether two plain values contain the same data. */
export function sameData(one: unknown, other: unknown): boolean {
  // `NaN` equals itself here, but 0 and -0 differ.
  if (Object.is(one, other)) return true;
  if (typeof one !== 'object' || typeof other !== 'object' || one === null || other === null) return false;
  // An empty list and an empty object have the same keys, namely none, and only this check tells
  // them apart.
  if (Array.isArray(one) !== Array.isArray(other)) return false;
  const keys = Object.keys(one);
  return (
    keys.length === Object.keys(other).length &&
    keys.every(
      (key) =>
        Object.hasOwn(other, key) &&
        sameData((one as Record<string, unknown>)[key], (other as Record<string, unknown>)[key]),
    )
  );
}
