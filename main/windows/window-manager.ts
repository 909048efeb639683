import { MainWindow } from './main-window.ts';

/** Owns the top-level windows of the suite and decides which of them the user is brought back to. */
export class WindowManager {
  #mainWindow: MainWindow | undefined;

  async initialize(_startupUrl: string): Promise<void> {
    this.#mainWindow = new MainWindow();
    this.#mainWindow.create();
  }

  restoreAndFocus(): void {
    this.#mainWindow?.restoreAndFocus();
  }

  /** The next close of every window really closes it. */
  quit(): void {
    this.#mainWindow?.quit();
  }
}
