import { withTimeout } from '#common';
import { bridged } from '../../bridged-window.ts';
import { appActions } from '../../store/index.ts';
import type { AnnotatePreferences, PreferencesObject } from './codec.ts';

const LOCAL_KEY = 'annotate-preferences';
const STATE_KEY = 'annotate-preferences-state';

/** Whose the local copy is, and whether it is newer than the cloud's. */
interface LocalState {
  teacher?: string;
  isUnsent?: boolean;
}

/** A cloud that takes longer is not waited for: the teacher wants to draw. */
const TIMEOUT = 3000;

/**
 * False after a failed read without a copy of her own: then changes stay on this computer, so that they don't replace a
 * record that nobody has seen.
 */
let isBasisKnown = false;

/** Counts the reads: one that is out of date says nothing of what the newest has found. */
let reads = 0;

/** What stands on the screen without any change of hers, or was kept last. */
let known: string | undefined;

/** The teacher's preferences, here and in the cloud. Until the cloud has the newest, the local copy holds. */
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

  /** After a read: what stands on the screen now is none of the teacher's doing. */
  begin(preferences: AnnotatePreferences): void {
    known ??= JSON.stringify(preferences);
  },

  keep(preferences: AnnotatePreferences): void {
    const record = JSON.stringify(preferences);
    if (record === known) return;
    known = record;
    write({ 'IDPConfig_V1.1': record }, { teacher: currentTeacher(), isUnsent: isBasisKnown });
  },

  /** Sends what the cloud hasn't got yet. */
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
