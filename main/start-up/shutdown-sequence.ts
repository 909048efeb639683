import { type Preventable, shell } from '#platform/shell';
import type { Components } from './components.ts';

/** The application's property that says that a real quit was asked for. */
const HARD_QUIT = '__qtsHardQuitRequested';

const QUIT_DELAY = 250;

/** What is let go before the process ends, in this order. */
const releases: readonly ((components: Components) => unknown)[] = [({ windowManager }) => windowManager.quit()];

/** Holds the shell's quit back until everything is released. */
export class ShutdownSequence {
  readonly #components: Components;
  #started = false;
  #finalQuitAllowed = false;

  constructor(components: Components) {
    this.#components = components;
  }

  /** On macOS an ordinary quit only closes the windows; each window decides whether it hides. */
  beforeQuit(event: Preventable): void {
    if (this.#finalQuitAllowed) return;
    event.prevent();
    const { platform, application, windows } = shell();
    if (platform === 'darwin' && !application.properties[HARD_QUIT]) {
      for (const window of windows.all()) window.close();
    } else this.runShutdownSequence();
  }

  /** Runs once, whoever asks. */
  runShutdownSequence(): void {
    if (this.#started) return;
    this.#started = true;
    shell().application.properties[HARD_QUIT] = true;
    shell().application.refuseSecondInstances();
    for (const release of releases) this.#release(release);
    setTimeout(() => {
      this.#finalQuitAllowed = true;
      // A window that opened since, because the suite was still starting, must not hold the end back.
      this.#components.windowManager.quit();
      shell().application.quit();
    }, QUIT_DELAY);
  }

  /** One that fails must not keep the others, or the process, from ending. */
  #release(release: (components: Components) => unknown): void {
    const failed = (error: unknown) => console.error('Error while shutting down:', error);
    try {
      Promise.resolve(release(this.#components)).catch(failed);
    } catch (error) {
      failed(error);
    }
  }
}
