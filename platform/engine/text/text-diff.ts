/** The difference between two texts: some code units are deleted at an index, and others inserted there. */
export interface TextDiff {
  insertIndex: number;
  deleteCount: number;
  insertText: string;
  target: string;
  comparison: string;
}

/** The range in which `comparison` differs from `target`, or undefined if they are the same. */
export function diffText(target: string, comparison: string): TextDiff | undefined {
  if (target === comparison) return undefined;
  const [before, after] = [[...target], [...comparison]];
  const shorter = Math.min(before.length, after.length);
  let prefix = 0;
  while (prefix < shorter && before[prefix] === after[prefix]) prefix++;
  let suffix = 0;
  while (suffix < shorter - prefix && before.at(-1 - suffix) === after.at(-1 - suffix)) suffix++;
  const insertIndex = before.slice(0, prefix).join('').length;
  const deleted = before.slice(prefix, before.length - suffix).join('');
  const insertText = after.slice(prefix, after.length - suffix).join('');
  return { insertIndex, deleteCount: deleted.length, insertText, target, comparison };
}
