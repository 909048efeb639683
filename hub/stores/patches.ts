import { applyPatches, enablePatches, type Patch, produceWithPatches } from 'immer';

enablePatches();

/** One change of a state: `path` leads to it from the state's root. Applied in order, patches turn the old state into the new. */
export interface StorePatch {
  op: 'replace' | 'add' | 'remove';
  path: readonly (string | number)[];
  value?: unknown;
}

/**
 * Runs a recipe on a working copy. A changed list leaves as one replacement: whoever applies patches that his snapshot
 * already holds would otherwise have an added item twice.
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
 * The state with the patches applied. One that can't be applied is left out, and takes no other along: a newer snapshot may
 * no longer have its place, and what a guest's page sends may be anything.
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

/** Where an item is, or the next one may come. A length, or a place far behind the end, would make a list of millions. */
function isPlaceIn(list: readonly unknown[], step: string | number | undefined): boolean {
  const index = Number(step);
  return String(index) === String(step) && Number.isInteger(index) && index >= 0 && index <= list.length;
}

function isRecord(value: unknown): value is Record<string | number, unknown> {
  return typeof value === 'object' && value !== null;
}
