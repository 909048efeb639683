import type { Updater } from '#platform/updater';
import { deploymentSettings } from '../configuration/index.ts';
import { AppUpdateStorage } from '../storage/index.ts';
import type { VersionManager } from '../versions/index.ts';

/** After an update, the suite doesn't check for another one for a week. */
const UPDATE_CHECK_INTERVAL_MS = 168 * 60 * 60 * 1000;

/** Decides at each start whether to check for a newer version. */
export class UpdateManager {
  readonly #versionManager: VersionManager;
  readonly #updater: Updater | undefined;
  readonly #storage = AppUpdateStorage.getInstance();

  /** Without an updater, as when run from the source folder, only the version is stored. */
  constructor(versionManager: VersionManager, updater: Updater | undefined) {
    this.#versionManager = versionManager;
    this.#updater = updater;
  }

  initialize(): void {
    this.#updater?.on('error', (error) => console.error('UpdateManager: App update error:', error));
  }

  async checkForUpdates(): Promise<void> {
    this.checkLastUpdate();
    const { updateUrl } = deploymentSettings();
    if (updateUrl !== undefined && this.isUpdateCheckNeeded()) await this.#updater?.checkForUpdates(updateUrl);
  }

  checkLastUpdate(): void {
    const { lastVersion } = this.#storage.getModel() ?? {};
    const current = this.#versionManager.getAppVersion();
    console.info(`UpdateManager: Last version: ${lastVersion}, current version: ${current}`);
    if (lastVersion === current) return;
    if (lastVersion !== undefined) {
      console.info(`UpdateManager: Update successful: ${current}`);
      this.#storage.updateModel({ lastUpdateTime: Date.now() });
    }
    this.#storage.updateModel({ lastVersion: current });
  }

  isUpdateCheckNeeded(): boolean {
    const { lastUpdateTime } = this.#storage.getModel() ?? {};
    console.log(`UpdateManager: lastUpdateTime: ${lastUpdateTime}`);
    if (typeof lastUpdateTime !== 'number') return true;
    const age = Date.now() - lastUpdateTime;
    // A time in the future was noted while the clock was wrong.
    return age > UPDATE_CHECK_INTERVAL_MS || age < 0;
  }
}
