import { isRecord } from '../values.ts';
import type { AppSettings } from './app-settings.ts';
import { forCloud, mergeWithCloud } from './engagement-record.ts';
import type { MicroAppName } from './micro-apps.ts';

/** The settings to store and to upload, so that this computer and the cloud have the same ones of a teacher. */
export interface SyncPlan {
  /** The merged settings, to be stored on this computer. */
  readonly copy: AppSettings;
  /** The part of `copy` to upload. Undefined if the cloud has it already. */
  readonly upload: AppSettings | undefined;
}

/** Merges a teacher's settings with the cloud's, without storing anything. Returns undefined if neither exists. */
export function planSync(
  app: MicroAppName,
  cloud: AppSettings | undefined,
  known: AppSettings | undefined,
): SyncPlan | undefined {
  if (!cloud && !known) return undefined;
  const copy = mergeWithCloud(app, cloud, known ?? {});
  const settings = forCloud(app, copy);
  return { copy, upload: areSameSettings(settings, cloud) ? undefined : settings };
}

/**
 * Returns the settings in the cloud's answer, or undefined if it has none. Throws if it has something else, because that
 * must not be overwritten.
 */
export function settingsInCloud(answer: unknown): AppSettings | undefined {
  if (answer === undefined || answer === null) return undefined;
  if (!isRecord(answer)) throw new Error('The cloud has something else than settings');
  return Object.keys(answer).length > 0 ? answer : undefined;
}

/** Ignores the order of the fields, and which program wrote them. */
export function areSameSettings(one: AppSettings | undefined, other: AppSettings | undefined): boolean {
  return textOf(one) === textOf(other);
}

function textOf(settings: AppSettings | undefined): string {
  const { _platform, _version, ...rest } = settings ?? {};
  return JSON.stringify(rest, (_, value) =>
    isRecord(value)
      ? Object.fromEntries(Object.entries(value).sort(([one], [other]) => (one < other ? -1 : 1)))
      : value,
  );
}
