import type { AppSettings } from './app-settings.ts';
import { changedLists, mergeLists, mergeListsWithCloud, withinLimit } from './merge-lists.ts';
import { changedTimer, mergedTimer } from './merge-timer.ts';
import { type MicroAppName, microApps } from './micro-apps.ts';

/**
 * The record that the Spinner and Timer windows on this computer share. Only the main process writes it, by these
 * rules, so that nothing is lost between several windows, computers and teachers.
 */
export interface EngagementRecord extends Copies {
  readonly updatedAt?: string;
  /** The settings of the open windows, by window id. */
  readonly spinner?: WindowSettings;
  readonly timer?: WindowSettings;
  /** The teacher whose copies are in this record's own fields; undefined if no teacher is signed in. */
  readonly user_id?: string;
  /** The copies of all other teachers who have used this computer, by user id. */
  readonly copiesOfOthers?: Readonly<Record<string, Copies>>;
  /** Data of other tools. */
  readonly [key: string]: unknown;
}

/** A teacher's complete settings, including changes that aren't in the cloud yet. */
interface Copies {
  readonly spinnerLocalOnly?: AppSettings;
  readonly timerLocalOnly?: AppSettings;
}

type WindowSettings = Readonly<Record<string, AppSettings>>;

/** An open window of a micro-app. Changes made in it belong to the teacher who opened it. */
export interface AppWindow {
  readonly app: MicroAppName;
  readonly id: number;
  readonly userId: string;
}

/**
 * Returns a window's settings after a change, with dates for the parts that differ from its previous state. So a later
 * merge keeps what was changed elsewhere meanwhile.
 */
export function datedChange(app: MicroAppName, before: AppSettings, after: AppSettings, now = Date.now()): AppSettings {
  return app === 'Spinner' ? changedLists(before, after, now) : changedTimer(before, after, now);
}

/**
 * Returns the record for the teacher who is signed in now, or for nobody if the id is empty. Another teacher's settings
 * are put aside.
 */
export function forUser(record: EngagementRecord, userId: string): EngagementRecord {
  const { user_id = '', copiesOfOthers = {}, spinnerLocalOnly, timerLocalOnly, ...others } = record;
  if (user_id === userId) return record;
  const { [userId]: hers, ...waiting } = copiesOfOthers;
  return {
    ...others,
    ...hers,
    spinner: {},
    timer: {},
    user_id: userId,
    copiesOfOthers: { ...waiting, [user_id]: { spinnerLocalOnly, timerLocalOnly } },
  };
}

/** Removes the settings of closed windows, because new windows may get the same ids. */
export function withoutWindows(record: EngagementRecord, app: MicroAppName): EngagementRecord {
  return { ...record, [microApps[app].windows]: {} };
}

/**
 * Applies a page's write. Only the settings of its own window are accepted, under either key, and merged into the
 * teacher's copy. Keys that no micro-app uses can be changed freely.
 */
export function withWrite(record: EngagementRecord, patch: EngagementRecord, window?: AppWindow): EngagementRecord {
  const { spinner, timer, spinnerLocalOnly, timerLocalOnly, user_id, copiesOfOthers, ...others } = patch;
  const changed = { ...record, ...others };
  if (!window) return changed;
  const { windows, copy } = microApps[window.app];
  const settings = patch[windows]?.[window.id] ?? patch[copy];
  return isSettings(settings) ? withSettings(changed, window, settings) : changed;
}

/** Stores a window's first or changed settings. */
export function withSettings(record: EngagementRecord, window: AppWindow, settings: AppSettings): EngagementRecord {
  const { app, id, userId } = window;
  const { windows } = microApps[app];
  const merge = app === 'Spinner' ? mergeLists : mergedTimer;
  const copy = copyOf(record, app, userId);
  const kept = withCopy(record, app, userId, merge(copy, settings));
  if (userId !== (record.user_id ?? '')) return kept;
  return { ...kept, [windows]: { ...record[windows], [id]: settings } };
}

/** Returns the part of the record that pages may read. */
export function shownRecord(record: EngagementRecord): EngagementRecord {
  const { user_id, copiesOfOthers, spinnerLocalOnly, ...shown } = record;
  return spinnerLocalOnly ? { ...shown, spinnerLocalOnly: withinLimit(spinnerLocalOnly) } : shown;
}

export function copyOf(record: EngagementRecord, app: MicroAppName, userId: string): AppSettings | undefined {
  const copies: Copies | undefined = userId === (record.user_id ?? '') ? record : record.copiesOfOthers?.[userId];
  return copies?.[microApps[app].copy];
}

/** Merges the cloud's settings with the teacher's copy. */
export function mergeWithCloud(app: MicroAppName, cloud: AppSettings | undefined, copy: AppSettings): AppSettings {
  return app === 'Spinner' ? mergeListsWithCloud(cloud, copy) : mergedTimer(cloud, copy);
}

/** Returns the part of a teacher's copy that is uploaded. */
export function forCloud(app: MicroAppName, copy: AppSettings): AppSettings {
  return app === 'Spinner' ? withinLimit(copy) : copy;
}

export function withCopy(
  record: EngagementRecord,
  app: MicroAppName,
  userId: string,
  settings: AppSettings,
): EngagementRecord {
  const copy = { [microApps[app].copy]: settings };
  if (userId === (record.user_id ?? '')) return { ...record, ...copy };
  const { copiesOfOthers } = record;
  return { ...record, copiesOfOthers: { ...copiesOfOthers, [userId]: { ...copiesOfOthers?.[userId], ...copy } } };
}

function isSettings(value: unknown): value is AppSettings {
  return typeof value === 'object' && value !== null && !Array.isArray(value);
}
