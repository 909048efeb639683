import { isDeepStrictEqual } from 'node:util';
import { type AppSettings, copyOf, forCloud, type MicroAppName, mergeWithCloud, microApps, withCopy } from '#common';
import { getPanelAppPreference, updatePanelAppPreference } from '../account/index.ts';
import type { EngagementStore } from './engagement-store.ts';

interface SyncState {
  /** Something stands here that the cloud doesn't know. */
  hasChanged: boolean;
  /** The cloud could be read, but did not take what is newer here. */
  isCloudBehind: boolean;
  /** Whose settings met the cloud last; another run may have left something of everybody else's. */
  userId: string;
  running: Promise<void>;
  waiting: Promise<void> | undefined;
}

/** Brings the signed-in teacher's copies together with the cloud's settings, one upload at a time for each app. */
export class CloudSync {
  readonly #store: EngagementStore;
  readonly #userId: () => string;
  readonly #states: Readonly<Record<MicroAppName, SyncState>> = { Spinner: firstState(), Timer: firstState() };

  constructor(store: EngagementStore, userId: () => string) {
    this.#store = store;
    this.#userId = userId;
  }

  noteChange(app: MicroAppName): void {
    this.#states[app].hasChanged = true;
  }

  /** Whether somebody who reads the cloud's settings gets older ones than those of this computer. */
  isCloudBehind(app: MicroAppName): boolean {
    return this.#states[app].isCloudBehind;
  }

  /** Resolves when everything up to now has gone up, or can't. Never fails: what is unsent waits in the copy. */
  upload(app: MicroAppName): Promise<void> {
    const state = this.#states[app];
    if (!state.hasChanged && state.userId === this.#userId()) return state.running;
    state.waiting ??= state.running.then(() => {
      state.waiting = undefined;
      state.running = this.#run(app, state);
      return state.running;
    });
    return state.waiting;
  }

  /** The same for what was changed in this run: nobody waits at its end for a cloud that has nothing to hear. */
  async finish(): Promise<void> {
    const apps = Object.keys(this.#states) as MicroAppName[];
    await Promise.all(apps.map((app) => (this.#states[app].hasChanged ? this.upload(app) : this.#states[app].running)));
  }

  async #run(app: MicroAppName, state: SyncState): Promise<void> {
    const userId = this.#userId();
    state.isCloudBehind = false;
    // What is changed after a session has ended goes up with the next one.
    if (userId === '') return;
    state.hasChanged = false;
    state.userId = userId;
    try {
      await this.#meetCloud(app, userId);
    } catch (error) {
      state.hasChanged = true;
      console.warn(`The settings of the ${app} wait for the cloud: ${error}`);
    }
  }

  async #meetCloud(app: MicroAppName, userId: string): Promise<void> {
    const { applicationId } = microApps[app];
    const stored = await getPanelAppPreference(applicationId);
    if (this.#userId() !== userId) return;
    const cloud = stored && Object.keys(stored).length > 0 ? (stored as AppSettings) : undefined;
    const copy = copyOf(this.#store.read(), app, userId);
    if (!copy && !cloud) return;
    const merged = asJson(mergeWithCloud(app, cloud, copy ?? {}));
    if (!isDeepStrictEqual(merged, copy)) this.#store.change((record) => withCopy(record, app, userId, merged));
    const settings = asJson(forCloud(app, merged));
    if (isDeepStrictEqual(settings, cloud)) return;
    this.#states[app].isCloudBehind = true;
    if (!(await updatePanelAppPreference(settings, applicationId))) throw new Error('The cloud did not take them');
    this.#states[app].isCloudBehind = false;
    console.log(`Data saved to IDP: ${app}, ${settings.spinnerList?.length ?? 0} lists`);
  }
}

function firstState(): SyncState {
  return { hasChanged: false, isCloudBehind: false, userId: '', running: Promise.resolve(), waiting: undefined };
}

/** Without the fields that have no value. */
function asJson(settings: AppSettings): AppSettings {
  return JSON.parse(JSON.stringify(settings));
}
