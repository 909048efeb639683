const MAX_ID = 1000;

/** Returns the next id. After the largest one, the smallest free id is used again, except that of the first window. */
export function nextWindowId(last: number, open: readonly string[]): string {
  const isFree = (id: number) => !open.includes(`${id}`);
  const next = last + 1;
  if (next > 1 && next <= MAX_ID && isFree(next)) return `${next}`;
  for (let id = 2; ; id += 1) if (isFree(id)) return `${id}`;
}

/** The id of an editor window is that of its floating window with a prefix. */
export const editorIdOf = (windowId: string) => `E${windowId}`;
export const ownerIdOf = (id: string) => id.replace(/^E/, '');
export const isEditorId = (id: string) => id.startsWith('E');
