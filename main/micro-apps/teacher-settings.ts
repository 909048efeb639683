import {
  type AppWindow,
  copyOf,
  forCloud,
  type MicroAppName,
  SecureStorageConstant,
  withoutWindows,
  withSettings,
  withTimeout,
} from '#common';
import type { FinishingJobs } from '../finishing/index.ts';
import { CloudSync } from './cloud-sync.ts';
import { EngagementStore } from './engagement-store.ts';
import type { LauncherTeacher } from './launcher-teacher.ts';
import { SpinnerSchedule } from './spinner-schedule.ts';

/** How long the first window of an app waits for the cloud before it opens with the local settings. */
const MAX_WAIT = 3000;

/** Keeps the teacher's settings in sync between the Spinner and Timer windows, this computer and the cloud. */
export class TeacherSettings {
  readonly #store: EngagementStore;
  readonly #sync: CloudSync;
  readonly #schedule = new SpinnerSchedule(() => this.#sync.upload('Spinner'));
  /** For each app: resolves when its windows may read their settings, because those are merged with the cloud's. */
  readonly #settled: Record<MicroAppName, Promise<void>> = { Spinner: Promise.resolve(), Timer: Promise.resolve() };

  /** The launcher's teacher may no longer have a session, but only a signed-in one can use the cloud. */
  constructor(teacher: LauncherTeacher, signedInId: () => string | undefined, finishingJobs: FinishingJobs) {
    this.#store = new EngagementStore(() => teacher.userId);
    this.#sync = new CloudSync(this.#store, () => signedInId() ?? '');
    finishingJobs.add({ name: 'the settings of Spinner and Timer', finish: () => this.#sync.finish() });
  }

  /** Called when a window opens. `isOnly`: no other window of its app is open. */
  open(window: AppWindow, isOnly: boolean): void {
    const { app } = window;
    if (isOnly) {
      this.#settled[app] = this.#settle(window).catch((error) =>
        console.error(`The ${app} opens without the settings of this computer:`, error),
      );
    }
    if (app === 'Spinner') this.#schedule.start();
  }

  /** Resolves when a new window may look for its settings. */
  whenSettled(app: MicroAppName): Promise<void> {
    return this.#settled[app];
  }

  /**
   * Handles a page's request to the engagement record. `window` is set if it is the page of a Spinner or Timer window.
   */
  answer(action: string, value: string, window?: AppWindow): string {
    if (window && action !== SecureStorageConstant.ACTION_READ) this.#sync.noteChange(window.app);
    return this.#store.answer(action, value, window);
  }

  /** `counts`: whether this change counts towards the next upload. */
  write(patch: string, window: AppWindow, counts: boolean): void {
    this.#sync.noteChange(window.app);
    this.#store.write(patch, window);
    if (counts) this.#schedule.countChange();
  }

  /** Called when the last window of the app has closed. */
  close(app: MicroAppName): void {
    if (app === 'Spinner') this.#schedule.stop();
    this.#store.change((record) => withoutWindows(record, app));
    this.#sync.upload(app);
  }

  upload(): void {
    this.#sync.upload('Spinner');
    this.#sync.upload('Timer');
  }

  /**
   * Prepares the settings before an app's first window reads them: removes what closed windows have left, and merges
   * the cloud's.
   */
  async #settle(window: AppWindow): Promise<void> {
    const { app, userId } = window;
    this.#store.change((record) => withoutWindows(record, app));
    this.#sync.noteChange(app);
    const upload = this.#sync.upload(app).then(() => true);
    const isInTime = await withTimeout(upload, MAX_WAIT);
    if (isInTime && !this.#sync.isCloudBehind(app)) return;
    console.warn(`The cloud has not taken the newest settings, so the ${app} opens with what is here`);
    this.#store.change((record) => {
      const copy = copyOf(record, app, userId);
      return copy ? withSettings(record, window, forCloud(app, copy)) : record;
    });
  }
}
