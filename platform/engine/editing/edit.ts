import type { Item } from '../render/item.ts';
import { WhiteboardObjectType } from '../vocabulary.ts';

/** An object, as a user would name it. */
export interface NamedObject {
  readonly type: WhiteboardObjectType;
  readonly text: string | undefined;
}

/** The objects on the current slide that one step of this user has changed. */
export interface Edit {
  readonly removed: readonly NamedObject[];
  readonly added: readonly NamedObject[];
  readonly changed: readonly NamedObject[];
  /** Whether the step was an undo or a redo. */
  readonly isReverting: boolean;
}

/** An object's items before and after a step. */
export type ItemChange = readonly [before: Item | undefined, after: Item | undefined];

/** An object that is erased completely counts as removed. */
export function editOf(changes: readonly ItemChange[], isReverting: boolean): Edit {
  const removed: Item[] = [];
  const added: Item[] = [];
  const changed: Item[] = [];
  for (const [before, after] of changes) {
    const [was, is] = [before?.isSeen, after?.isSeen];
    if (was && is) changed.push(after!);
    else if (was) removed.push(before!);
    else if (is) added.push(after!);
  }
  return { removed: named(removed), added: named(added), changed: named(changed), isReverting };
}

/** Several members of a group are represented by the group. */
function named(items: readonly Item[]): NamedObject[] {
  const units = new Map<string, NamedObject>();
  for (const { id, kind, record } of items) {
    const unit = record.group ?? id;
    const isGroup = units.has(unit);
    units.set(unit, {
      type: isGroup ? WhiteboardObjectType.Group : kind.type,
      text: isGroup ? undefined : kind.plainText?.(record),
    });
  }
  return [...units.values()];
}
