/** What a micro-app keeps: in an open window, in the teacher's copy and in the cloud. Most fields are the app's alone. */
export interface AppSettings {
  /** Milliseconds since 1970 of the last change. */
  readonly _updatedTime?: number;
  readonly _createdTime?: number;
  readonly spinnerList?: readonly DatedList[];
  /** When lists were deleted, by their ids: without it another computer's copy would bring them back. */
  readonly deletedLists?: Readonly<Record<string, number>>;
  /** What the list editors of the Spinner's windows hold, by their list's id. */
  readonly drafts?: Readonly<Record<string, DatedDraft>>;
  readonly [field: string]: unknown;
}

export interface DatedDraft {
  readonly date: number;
  /** Missing once the editor was closed. */
  readonly written?: unknown;
  readonly [field: string]: unknown;
}

/** A list of the Spinner, as far as the rules read it. */
export interface DatedList {
  readonly id: number;
  readonly list_name?: string;
  readonly is_deleted?: boolean;
  readonly last_modified_date?: number;
  readonly last_accessed_date?: number;
  readonly [field: string]: unknown;
}

/** The date of a change that is kept: later than the one before, whatever this computer's clock says. */
export function dateOfChange(before: number | undefined, now = Date.now()): number {
  return Math.max(now, (before ?? 0) + 1);
}

/** On equal dates what is stored stays. */
export function newerOf(stored: AppSettings | undefined, incoming: AppSettings): AppSettings {
  return stored && dateOf(incoming) <= dateOf(stored) ? stored : incoming;
}

/** Defaults that nobody has changed since the app made them are older than everything. */
export function dateOf({ _updatedTime = 0, _createdTime }: AppSettings): number {
  return _updatedTime === _createdTime ? 0 : _updatedTime;
}
