import { pause } from '#common';
import { type Preventable, shell } from '#platform/shell';
import type { FinishingJobs } from '../finishing/index.ts';
import type { WindowManager } from '../windows/index.ts';

/** Windows and devices get at least so long. */
const QUIT_DELAY = 250;

interface ShutdownParts {
  windowManager: WindowManager;
  finishingJobs: FinishingJobs;
}

/** Holds the shell's quit back until everything is finished. */
export class ShutdownSequence {
  readonly #parts: ShutdownParts;
  #started = false;
  #finalQuitAllowed = false;

  constructor(parts: ShutdownParts) {
    this.#parts = parts;
  }

  /**
   * A quit that nobody has made a real one is the teacher's own, and asks about her ink. On macOS it only closes the
   * windows; each window decides whether it hides.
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

  /** Runs once, whoever asks. */
  runShutdownSequence(): void {
    if (this.#started) return;
    this.#started = true;
    const { application } = shell();
    application.properties.__qtsHardQuitRequested = true;
    const { windowManager, finishingJobs } = this.#parts;
    // It writes to the disk, which may be full.
    goOn(() => application.refuseSecondInstances());
    goOn(() => windowManager.quit());
    const delay = pause(QUIT_DELAY);
    Promise.all([delay, finishingJobs.finish('quit')])
      .catch((error) => console.error('Error while shutting down:', error))
      .finally(() => {
        this.#finalQuitAllowed = true;
        // A window that opened since, because the suite was still starting, must not hold the end back.
        goOn(() => windowManager.quit());
        application.quit();
      });
  }
}

/** Nothing that fails keeps the suite from ending. */
function goOn(work: () => void): void {
  try {
    work();
  } catch (error) {
    console.error('Error while shutting down:', error);
  }
}
