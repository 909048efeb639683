import { applyPatches, enablePatches, type Patch, produceWithPatches } from 'immer';

enablePatches();

/**
 * One change of a state, at `path` from the state's root. Applied in order, patches turn the old state into the new
 * one.
 */
export interface StorePatch {
  op: 'replace' | 'add' | 'remove';
  path: readonly (string | number)[];
  value?: unknown;
}

/**
 * Runs a recipe on a copy of the state, and returns the patches. A changed list is replaced as a whole: a receiver
 * whose snapshot already contains the change would otherwise add an item twice.
 */
export function recordChange<State extends object>(
  state: State,
  recipe: (draft: State) => void,
): { next: State; patches: readonly StorePatch[] } {
  const [next, patches] = produceWithPatches(state, (draft) => {
    recipe(draft as State);
  });
  return { next: next as State, patches: replaceWholeLists(next as State, patches as StorePatch[]) };
}

/**
 * Returns the state with the patches applied. One that can't be applied is skipped, and doesn't affect the others: its
 * path may be missing in a newer snapshot, and a guest's page may send anything.
 */
export function applyChange<State extends object>(state: State, patches: readonly StorePatch[]): State {
  return patches.reduce((current, patch) => {
    try {
      return leadsSomewhere(current, patch.path) ? applyPatches(current, [patch as Patch]) : current;
    } catch {
      return current;
    }
  }, state);
}

function replaceWholeLists(next: object, patches: readonly StorePatch[]): readonly StorePatch[] {
  const replaced = new Set<string>();
  return patches.flatMap((patch) => {
    const list = outermostList(next, patch.path);
    if (!list) return [patch];
    const place = JSON.stringify(list.path);
    if (replaced.has(place)) return [];
    replaced.add(place);
    return [list];
  });
}

function outermostList(next: object, path: StorePatch['path']): StorePatch | undefined {
  let value: unknown = next;
  for (const [depth, step] of path.entries()) {
    if (Array.isArray(value)) return { op: 'replace', path: path.slice(0, depth), value };
    value = (value as Record<string, unknown> | undefined)?.[step];
  }
  return undefined;
}

function leadsSomewhere(state: object, path: StorePatch['path']): boolean {
  if (path.length === 0) return false;
  let value: unknown = state;
  for (const step of path.slice(0, -1)) {
    if (!isRecord(value) || !Object.hasOwn(value, step)) return false;
    value = value[step];
  }
  return Array.isArray(value) ? isPlaceIn(value, path.at(-1)) : isRecord(value);
}

/**
 * Whether an index is valid for a list: that of an item, or the next free one. A much larger one, or `length`, would
 * create a list of millions.
 */
function isPlaceIn(list: readonly unknown[], step: string | number | undefined): boolean {
  const index = Number(step);
  return String(index) === String(step) && Number.isInteger(index) && index >= 0 && index <= list.length;
}

function isRecord(value: unknown): value is Record<string | number, unknown> {
  return typeof value === 'object' && value !== null;
}
