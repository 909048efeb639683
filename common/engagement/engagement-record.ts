import type { AppSettings } from './app-settings.ts';
import { changedLists, mergeLists, mergeListsWithCloud, withinLimit } from './merge-lists.ts';
import { changedTimer, mergedTimer } from './merge-timer.ts';
import { type MicroAppName, microApps } from './micro-apps.ts';

/**
 * The record that the windows of the Spinner and the Timer share on this computer. The main process alone writes it, by
 * these rules, so that several windows, computers and teachers lose nothing to one another.
 */
export interface EngagementRecord extends Copies {
  readonly updatedAt?: string;
  /** What the open windows show, by window id. */
  readonly spinner?: WindowSettings;
  readonly timer?: WindowSettings;
  /** Whose copies stand beside it; without it nobody's. */
  readonly user_id?: string;
  /** The copies of everybody else who has used this computer, by user id. */
  readonly copiesOfOthers?: Readonly<Record<string, Copies>>;
  /** What other tools keep here. */
  readonly [key: string]: unknown;
}

/** All that a teacher has, also what the cloud doesn't know yet. */
interface Copies {
  readonly spinnerLocalOnly?: AppSettings;
  readonly timerLocalOnly?: AppSettings;
}

type WindowSettings = Readonly<Record<string, AppSettings>>;

/** An open window of a micro-app. What it changes belongs to the teacher who opened it. */
export interface AppWindow {
  readonly app: MicroAppName;
  readonly id: number;
  readonly userId: string;
}

/**
 * A window's settings after a change, where they are stored: what has changed since the window's own state before gets
 * its date. So what another window, computer or host changes meanwhile stays, wherever the two meet.
 */
export function datedChange(app: MicroAppName, before: AppSettings, after: AppSettings, now = Date.now()): AppSettings {
  return app === 'Spinner' ? changedLists(before, after, now) : changedTimer(before, after, now);
}

/** The record for the teacher who is signed in now; an empty id is nobody's. Nothing of another one's stays in sight. */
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

/** Ids of windows come again, so what closed windows have left must not meet new ones. */
export function withoutWindows(record: EngagementRecord, app: MicroAppName): EngagementRecord {
  return { ...record, [microApps[app].windows]: {} };
}

/**
 * What a page writes. Of settings only those of its own window count, under whichever key it sends them; they go into the
 * teacher's copy at once. The keys that no micro-app uses are the page's to change.
 */
export function withWrite(record: EngagementRecord, patch: EngagementRecord, window?: AppWindow): EngagementRecord {
  const { spinner, timer, spinnerLocalOnly, timerLocalOnly, user_id, copiesOfOthers, ...others } = patch;
  const changed = { ...record, ...others };
  if (!window) return changed;
  const { windows, copy } = microApps[window.app];
  const settings = patch[windows]?.[window.id] ?? patch[copy];
  return isSettings(settings) ? withSettings(changed, window, settings) : changed;
}

/** A window begins with these settings, or has changed to them. */
export function withSettings(record: EngagementRecord, window: AppWindow, settings: AppSettings): EngagementRecord {
  const { app, id, userId } = window;
  const { windows } = microApps[app];
  const merge = app === 'Spinner' ? mergeLists : mergedTimer;
  const copy = copyOf(record, app, userId);
  const kept = withCopy(record, app, userId, merge(copy, settings));
  if (userId !== (record.user_id ?? '')) return kept;
  return { ...kept, [windows]: { ...record[windows], [id]: settings } };
}

/** The record as pages see it. */
export function shownRecord(record: EngagementRecord): EngagementRecord {
  const { user_id, copiesOfOthers, spinnerLocalOnly, ...shown } = record;
  return spinnerLocalOnly ? { ...shown, spinnerLocalOnly: withinLimit(spinnerLocalOnly) } : shown;
}

export function copyOf(record: EngagementRecord, app: MicroAppName, userId: string): AppSettings | undefined {
  const copies: Copies | undefined = userId === (record.user_id ?? '') ? record : record.copiesOfOthers?.[userId];
  return copies?.[microApps[app].copy];
}

/** What a teacher has once the cloud's settings and her copy have met. */
export function mergeWithCloud(app: MicroAppName, cloud: AppSettings | undefined, copy: AppSettings): AppSettings {
  return app === 'Spinner' ? mergeListsWithCloud(cloud, copy) : mergedTimer(cloud, copy);
}

/** What goes up of a teacher's copy. */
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
