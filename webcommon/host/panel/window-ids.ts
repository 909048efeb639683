const LARGEST_ID = 1000;

/** Ids count up to the largest; after it the smallest free one comes again, but never that of the first window. */
export function nextWindowId(last: number, open: readonly string[]): string {
  const isFree = (id: number) => !open.includes(`${id}`);
  const next = last + 1;
  if (next > 1 && next <= LARGEST_ID && isFree(next)) return `${next}`;
  for (let id = 2; ; id += 1) if (isFree(id)) return `${id}`;
}

/** Windows that edit have the id of the one for which they do. */
export const editorIdOf = (windowId: string) => `E${windowId}`;
export const ownerIdOf = (id: string) => id.replace(/^E/, '');
export const isEditorId = (id: string) => id.startsWith('E');
