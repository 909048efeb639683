import { isDeepStrictEqual } from 'node:util';
import { type AppSettings, copyOf, forCloud, type MicroAppName, mergeWithCloud, microApps, withCopy } from '#common';
import { getPanelAppPreference, updatePanelAppPreference } from '../account/index.ts';
import type { EngagementStore } from './engagement-store.ts';

interface SyncState {
  /** There are local changes that the cloud doesn't have. */
  hasChanged: boolean;
  /** The cloud's settings could be read, but the newer local ones couldn't be uploaded. */
  isCloudBehind: boolean;
  /** The teacher whose settings were last synced. Changes of other teachers may be left from an earlier run. */
  userId: string;
  running: Promise<void>;
  waiting: Promise<void> | undefined;
}

/** Merges the signed-in teacher's settings with those in the cloud. Each app has one upload at a time. */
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

  /** Whether the cloud's settings are older than those on this computer. */
  isCloudBehind(app: MicroAppName): boolean {
    return this.#states[app].isCloudBehind;
  }

  /**
   * Resolves when all changes so far were uploaded or have failed. Never rejects: unsent changes stay stored and are
   * sent later.
   */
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

  /** Uploads what was changed in this run. Otherwise the end of the suite doesn't wait for the cloud. */
  async finish(): Promise<void> {
    const apps = Object.keys(this.#states) as MicroAppName[];
    await Promise.all(apps.map((app) => (this.#states[app].hasChanged ? this.upload(app) : this.#states[app].running)));
  }

  async #run(app: MicroAppName, state: SyncState): Promise<void> {
    const userId = this.#userId();
    state.isCloudBehind = false;
    // Changes made after a session has ended are uploaded in the next one.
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

/** Removes fields without a value. */
function asJson(settings: AppSettings): AppSettings {
  return JSON.parse(JSON.stringify(settings));
}
