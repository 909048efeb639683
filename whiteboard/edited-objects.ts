import type { Edit, NamedObject } from '#platform/engine';

/** The objects that the teacher has just deleted, undone or redone. */
export interface EditedObjects {
  /** Another one for each edit, so that screen readers also announce the same words again. */
  readonly id: string;
  readonly change: 'removed' | 'added' | 'changed';
  readonly objects: readonly NamedObject[];
}

/** Undefined for an edit that the teacher hears of in another way: what she adds or changes is selected. */
export function readEdited({ isReverting, ...edit }: Edit): EditedObjects | undefined {
  const change = (['added', 'removed', 'changed'] as const).find((change) => edit[change].length > 0);
  if (!change || (!isReverting && change !== 'removed')) return undefined;
  return { id: crypto.randomUUID(), change, objects: edit[change] };
}
