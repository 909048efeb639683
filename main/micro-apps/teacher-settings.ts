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

/** The first window of an app waits so long for the cloud, then it opens with what is here. */
const LONGEST_WAIT = 3000;

/** The way of the teacher's settings between the windows of Spinner and Timer, this computer and the cloud. */
export class TeacherSettings {
  readonly #store: EngagementStore;
  readonly #sync: CloudSync;
  readonly #schedule = new SpinnerSchedule(() => this.#sync.upload('Spinner'));
  /** Until the cloud's settings have met those of this computer, no window finds its own. */
  readonly #settled: Record<MicroAppName, Promise<void>> = { Spinner: Promise.resolve(), Timer: Promise.resolve() };

  /** `teacher` may have no session any more; the cloud knows only who is signed in. */
  constructor(teacher: LauncherTeacher, signedInId: () => string | undefined, finishingJobs: FinishingJobs) {
    this.#store = new EngagementStore(() => teacher.userId);
    this.#sync = new CloudSync(this.#store, () => signedInId() ?? '');
    finishingJobs.add({ name: 'the settings of Spinner and Timer', finish: () => this.#sync.finish() });
  }

  /** A window opens, the only one of its app or beside others. */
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

  /** What a page asks of the engagement record; `window` when it is the page of a Spinner or Timer window. */
  answer(action: string, value: string, window?: AppWindow): string {
    if (window && action !== SecureStorageConstant.ACTION_READ) this.#sync.noteChange(window.app);
    return this.#store.answer(action, value, window);
  }

  /** `counts`: brings the next upload closer. */
  write(patch: string, window: AppWindow, counts: boolean): void {
    this.#sync.noteChange(window.app);
    this.#store.write(patch, window);
    if (counts) this.#schedule.countChange();
  }

  /** The last window of the app has closed. */
  close(app: MicroAppName): void {
    if (app === 'Spinner') this.#schedule.stop();
    this.#store.change((record) => withoutWindows(record, app));
    this.#sync.upload(app);
  }

  upload(): void {
    this.#sync.upload('Spinner');
    this.#sync.upload('Timer');
  }

  /** Before the first window restores its settings: what closed windows have left goes, and what the cloud knows comes. */
  async #settle(window: AppWindow): Promise<void> {
    const { app, userId } = window;
    this.#store.change((record) => withoutWindows(record, app));
    this.#sync.noteChange(app);
    const upload = this.#sync.upload(app).then(() => true);
    const isInTime = await withTimeout(upload, LONGEST_WAIT);
    if (isInTime && !this.#sync.isCloudBehind(app)) return;
    console.warn(`The cloud has not taken the newest settings, so the ${app} opens with what is here`);
    this.#store.change((record) => {
      const copy = copyOf(record, app, userId);
      return copy ? withSettings(record, window, forCloud(app, copy)) : record;
    });
  }
}
