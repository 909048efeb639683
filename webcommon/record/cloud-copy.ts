import { settingsInCloud } from '#common';
import type { MicroApp } from '../micro-app.ts';
import type { IdentityWebAPI } from '../preference/index.ts';
import type { AccountRecord } from './account-record.ts';

/** Stores a teacher's settings outside this computer: the cloud, or the account service of a panel. */
export type PreferenceService = Pick<
  IdentityWebAPI,
  'getPanelAppPreference' | 'updatePanelAppPreference' | 'createPanelAppPreference'
>;

/** Synchronises a teacher's settings in this browser with the cloud, one tab at a time. */
export class CloudCopy<Config extends object> {
  readonly #app: MicroApp<Config>;
  readonly #record: AccountRecord<Config>;
  readonly #preference: PreferenceService;
  /**
   * Number of changes in this browser, and how many of them the cloud has. It starts at 1, because an earlier visit may
   * have left changes.
   */
  #changes = 1;
  #known = 0;
  #isUnconfirmed = false;

  constructor(app: MicroApp<Config>, record: AccountRecord<Config>, preference: PreferenceService) {
    this.#app = app;
    this.#record = record;
    this.#preference = preference;
  }

  /** Whether the cloud may lack some changes. */
  get isBehind(): boolean {
    return this.#known < this.#changes;
  }

  /**
   * Whether the cloud hasn't been read since changes were uploaded. Another computer may have read it just before and
   * uploaded just after, which has replaced the changes of this one.
   */
  get isUnconfirmed(): boolean {
    return this.#isUnconfirmed;
  }

  noteChange(): void {
    this.#changes += 1;
  }

  /**
   * Merges the local settings with the cloud's and returns the result. If neither exists, it stores the defaults, if
   * given. `onMerged` gets the result earlier, before it is sent. Throws if the cloud can't be read or updated.
   */
  async meet(
    userId: string,
    buildDefaults?: () => Config,
    onMerged: (settings: Config) => void = () => {},
  ): Promise<Config | undefined> {
    return navigator.locks.request(`${this.#app.name} in the cloud`, async () => {
      const changes = this.#changes;
      let met: Config | undefined = await this.#meet(userId, onMerged);
      if (!met && buildDefaults) {
        met = buildDefaults();
        onMerged(met);
        await this.#preference.createPanelAppPreference(met);
      }
      this.#known = changes;
      return met;
    });
  }

  async #meet(userId: string, onMerged: (settings: Config) => void): Promise<Config | undefined> {
    const followsChange = this.isBehind;
    const cloud = settingsInCloud(await this.#preference.getPanelAppPreference());
    const met = await this.#record.mergeCloud(userId, cloud);
    if (!met) return undefined;
    const { copy, upload, unsent } = met;
    onMerged(copy as Config);
    if (upload) await this.#preference.updatePanelAppPreference(upload);
    // Once is enough. A cloud that changes what it stores would get the settings again and again.
    this.#isUnconfirmed = upload !== undefined && followsChange;
    await this.#record.noteSent(userId, unsent);
    return copy as Config;
  }
}
