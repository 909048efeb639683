import { withTimeout } from '#common';
import { bridged } from '../../bridged-window.ts';
import { appActions } from '../../store/index.ts';
import type { AnnotatePreferences, PreferencesObject } from './codec.ts';

const LOCAL_KEY = 'annotate-preferences';
const STATE_KEY = 'annotate-preferences-state';

/** The owner of the local copy, and whether it is newer than the one in the cloud. */
interface LocalState {
  teacher?: string;
  isUnsent?: boolean;
}

/** How long Annotate waits for the preferences from the cloud, because the teacher wants to draw. */
const TIMEOUT = 3000;

/**
 * False if the cloud's preferences couldn't be read and there is no local copy. Changes then stay on this computer, so
 * that they don't overwrite preferences that were never read.
 */
let isBasisKnown = false;

/** Number of reads so far. The result of an earlier read is ignored. */
let reads = 0;

/** The preferences as they were loaded or last saved, to detect changes by the teacher. */
let known: string | undefined;

/**
 * The teacher's preferences, on this computer and in the cloud. The local copy is used until the cloud has its changes.
 */
export const storedPreferences = {
  async read(): Promise<PreferencesObject> {
    known = undefined;
    reads += 1;
    const read = reads;
    const { teacher, isUnsent } = readJson<LocalState>(STATE_KEY);
    const local = teacher === currentTeacher() ? readJson<PreferencesObject>(LOCAL_KEY) : {};
    isBasisKnown = hasRecord(local);
    if (isUnsent && isBasisKnown) return local;
    try {
      const answer = await withTimeout(
        bridged.deskhost?.getPanelAppPreferenceFromServer(),
        TIMEOUT,
        'No answer in time',
      );
      if (read === reads) isBasisKnown = true;
      return hasRecord(answer) ? answer : local;
    } catch (error) {
      console.warn('The preferences of the cloud could not be read:', error);
      return local;
    }
  },

  /** Called after a read, with the preferences as applied. They don't count as a change by the teacher. */
  begin(preferences: AnnotatePreferences): void {
    known ??= JSON.stringify(preferences);
  },

  keep(preferences: AnnotatePreferences): void {
    const record = JSON.stringify(preferences);
    if (record === known) return;
    known = record;
    write({ 'IDPConfig_V1.1': record }, { teacher: currentTeacher(), isUnsent: isBasisKnown });
  },

  /** Sends changes that aren't in the cloud yet. */
  async send(): Promise<void> {
    const { teacher, isUnsent } = readJson<LocalState>(STATE_KEY);
    const sent = localStorage.getItem(LOCAL_KEY);
    if (!isUnsent || !sent || teacher !== currentTeacher()) return;
    try {
      const stored = await bridged.deskhost?.updatePanelAppPerferenceToServer(sent);
      if (stored && localStorage.getItem(LOCAL_KEY) === sent) write(JSON.parse(sent), { teacher });
    } catch (error) {
      console.warn('The preferences did not reach the cloud. They stay here until the next time:', error);
    }
  },
};

function write(preferences: PreferencesObject, state: LocalState): void {
  try {
    localStorage.setItem(LOCAL_KEY, JSON.stringify(preferences));
    localStorage.setItem(STATE_KEY, JSON.stringify(state));
  } catch (error) {
    console.error('Error saving preferences to local storage:', error);
  }
}

function currentTeacher(): string | undefined {
  return appActions.store.getState().menu.userProfileData?.userId;
}

function readJson<Stored>(key: string): Partial<Stored> {
  try {
    return JSON.parse(localStorage.getItem(key) ?? '{}') ?? {};
  } catch {
    return {};
  }
}

function hasRecord(answer: unknown): answer is PreferencesObject {
  return typeof (answer as PreferencesObject | null | undefined)?.['IDPConfig_V1.1'] === 'string';
}
