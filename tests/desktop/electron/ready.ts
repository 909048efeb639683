let isReady = false;
let tell = () => {};

/** Electron is ready once the program's own script has run to its end. */
export const ready = new Promise<void>((resolve) => {
  tell = resolve;
});

export const readiness = {
  get isReady() {
    return isReady;
  },
  /** Throws if the app isn't ready yet, as Electron does. */
  require(what: string): void {
    if (!isReady) throw new Error(`${what} can't be used before the app is ready`);
  },
  /** By the script that loads the program. */
  reach(): void {
    isReady = true;
    tell();
  },
};
