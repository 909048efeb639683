import { pause } from '#common';
import { type Preventable, shell } from '#platform/shell';
import type { FinishingJobs } from '../finishing/index.ts';
import { saveUnsavedData } from '../storage/index.ts';
import type { WindowManager } from '../windows/index.ts';

/** Minimum time for windows and devices to close. */
const QUIT_DELAY = 250;

interface ShutdownParts {
  windowManager: WindowManager;
  finishingJobs: FinishingJobs;
}

/** Delays the shell's quit until all jobs are finished. */
export class ShutdownSequence {
  readonly #parts: ShutdownParts;
  #started = false;
  #finalQuitAllowed = false;

  constructor(parts: ShutdownParts) {
    this.#parts = parts;
  }

  /**
   * Handles a quit. Unless the suite itself has requested it, the teacher is asked about her ink first; on macOS only
   * the windows close, and each decides whether it hides.
   */
  beforeQuit(event: Preventable): void {
    if (this.#finalQuitAllowed) return;
    event.prevent();
    const { platform, application, windows } = shell();
    if (application.properties.__qtsHardQuitRequested) {
      this.runShutdownSequence();
      return;
    }
    this.#parts.windowManager.askToQuit(() => {
      if (platform !== 'darwin') this.runShutdownSequence();
      else for (const window of windows.all()) window.close();
    });
  }

  /** Runs only once, however often it is called. */
  runShutdownSequence(): void {
    if (this.#started) return;
    this.#started = true;
    const { application } = shell();
    application.properties.__qtsHardQuitRequested = true;
    const { windowManager, finishingJobs } = this.#parts;
    // This writes to the disk, which may be full.
    goOn(() => application.refuseSecondInstances());
    goOn(() => windowManager.quit());
    const delay = pause(QUIT_DELAY);
    Promise.all([delay, finishingJobs.finish('quit')])
      .catch((error) => console.error('Error while shutting down:', error))
      .finally(() => {
        this.#finalQuitAllowed = true;
        // Windows may have opened since, because the suite was still starting. They must not prevent the quit.
        goOn(() => windowManager.quit());
        goOn(saveUnsavedData);
        application.quit();
      });
  }
}

/** Runs a step and logs its error, so that the shutdown always continues. */
function goOn(work: () => void): void {
  try {
    work();
  } catch (error) {
    console.error('Error while shutting down:', error);
  }
}
