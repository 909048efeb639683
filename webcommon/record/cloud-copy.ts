import type { AppSettings } from '#common';
import type { MicroApp } from '../micro-app.ts';
import type { IdentityWebAPI } from '../preference/index.ts';
import { isRecord } from '../repair/index.ts';
import type { AccountRecord } from './account-record.ts';

/** What keeps a teacher's settings for all her computers: the cloud, or the account service of a panel. */
export type PreferenceService = Pick<
  IdentityWebAPI,
  'getPanelAppPreference' | 'updatePanelAppPreference' | 'createPanelAppPreference'
>;

/** Keeps a teacher's settings in this browser and those in the cloud the same. One tab at a time meets the cloud. */
export class CloudCopy<Config extends object> {
  readonly #app: MicroApp<Config>;
  readonly #record: AccountRecord<Config>;
  readonly #preference: PreferenceService;
  /** What was changed here, and how much of it the cloud has. What an earlier visit has left counts as one. */
  #changes = 1;
  #known = 0;

  constructor(app: MicroApp<Config>, record: AccountRecord<Config>, preference: PreferenceService) {
    this.#app = app;
    this.#record = record;
    this.#preference = preference;
  }

  /** The cloud may not know all that was changed here. */
  get isBehind(): boolean {
    return this.#known < this.#changes;
  }

  noteChange(): void {
    this.#changes += 1;
  }

  /**
   * Brings both together, and answers what the teacher has. Where neither side has anything she begins with the defaults,
   * if there are any. Fails when the cloud can't be read or doesn't take what is new.
   */
  async meet(userId: string, buildDefaults?: () => Config): Promise<Config | undefined> {
    return navigator.locks.request(`${this.#app.name} in the cloud`, async () => {
      const changes = this.#changes;
      const met = (await this.#meet(userId)) ?? (buildDefaults && (await this.#create(buildDefaults())));
      this.#known = changes;
      return met;
    });
  }

  async #meet(userId: string): Promise<Config | undefined> {
    const stored = await this.#preference.getPanelAppPreference();
    // Nobody knows what this is, so it stays where it is.
    if (stored !== undefined && !isRecord(stored)) throw new Error('The cloud has something else than settings');
    const cloud = stored && Object.keys(stored).length > 0 ? (stored as AppSettings) : undefined;
    const met = await this.#record.meetCloud(userId, cloud);
    if (!met) return undefined;
    const { copy, upload } = met;
    if (textOf(upload) !== textOf(cloud)) await this.#preference.updatePanelAppPreference(upload);
    return copy as Config;
  }

  async #create(settings: Config): Promise<Config> {
    await this.#preference.createPanelAppPreference(settings);
    return settings;
  }
}

/** Who wrote the settings, and in which order, makes no difference. */
function textOf(settings: AppSettings | undefined): string {
  const { _platform, _version, ...rest } = (settings ?? {}) as Record<string, unknown>;
  return JSON.stringify(rest, (_, value) =>
    isRecord(value)
      ? Object.fromEntries(Object.entries(value).sort(([one], [other]) => (one < other ? -1 : 1)))
      : value,
  );
}
