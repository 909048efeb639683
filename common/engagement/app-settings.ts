/**
 * A micro-app's settings, as stored for an open window, in the teacher's copy and in the cloud. Most fields matter only
 * to the app.
 */
export interface AppSettings {
  /** When the settings were last changed (milliseconds since 1970). */
  readonly _updatedTime?: number;
  readonly _createdTime?: number;
  readonly spinnerList?: readonly DatedList[];
  /** When lists were deleted, by list id. Without this, a copy on another computer would restore them. */
  readonly deletedLists?: Readonly<Record<string, number>>;
  /** Unsaved input in the list editors of the Spinner's windows, by list id. */
  readonly drafts?: Readonly<Record<string, DatedDraft>>;
  readonly [field: string]: unknown;
}

interface DatedDraft {
  readonly date: number;
  /** Undefined after the editor was closed. */
  readonly written?: unknown;
  readonly [field: string]: unknown;
}

/** A list of the Spinner, with the fields that merging needs. */
export interface DatedList {
  readonly id: number;
  readonly list_name?: string;
  readonly is_deleted?: boolean;
  readonly last_modified_date?: number;
  readonly last_accessed_date?: number;
  readonly [field: string]: unknown;
}

/** Returns the date for a change. Always later than the previous one, even if this computer's clock is wrong. */
export function dateOfChange(before: number | undefined, now = Date.now()): number {
  return Math.max(now, (before ?? 0) + 1);
}

/** Returns the newer settings, or the stored ones if the dates are equal. */
export function newerOf(stored: AppSettings | undefined, incoming: AppSettings): AppSettings {
  return stored && dateOf(incoming) <= dateOf(stored) ? stored : incoming;
}

/** Returns 0 for defaults that were never changed, so that they count as older than everything. */
export function dateOf({ _updatedTime = 0, _createdTime }: AppSettings): number {
  return _updatedTime === _createdTime ? 0 : _updatedTime;
}
