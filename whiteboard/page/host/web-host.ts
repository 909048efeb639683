import type { Remover } from '#common';
import type { BoardHost } from './board-host.ts';

const fileName = 'whiteboard.zenthra';

/** Under this name the browser's storage holds the text of a board that was drawn before boards were files. */
const oldBoard = 'whiteboard';
const projectCode = 'project-code';

/** In an ordinary browser the board lies in the page's own folder. */
export class WebHost implements BoardHost {
  readonly fullScreen = undefined;

  async readBoard(): Promise<Uint8Array<ArrayBuffer> | undefined> {
    const folder = await navigator.storage.getDirectory();
    const file = await folder.getFileHandle(fileName).then(
      (handle) => handle.getFile(),
      (error: DOMException) => {
        if (error.name === 'NotFoundError') return undefined;
        throw error;
      },
    );
    if (file) return new Uint8Array(await file.arrayBuffer());
    const text = localStorage.getItem(oldBoard);
    return text === null ? undefined : new TextEncoder().encode(text);
  }

  async saveBoard(board: Uint8Array<ArrayBuffer>): Promise<void> {
    const folder = await navigator.storage.getDirectory();
    const handle = await folder.getFileHandle(fileName, { create: true });
    // The file is replaced only once everything is written.
    const writable = await handle.createWritable();
    await writable.write(board);
    await writable.close();
    localStorage.removeItem(oldBoard);
  }

  async forgetBoard(): Promise<void> {
    const folder = await navigator.storage.getDirectory();
    await folder.removeEntry(fileName).catch((error: DOMException) => {
      if (error.name !== 'NotFoundError') throw error;
    });
    localStorage.removeItem(oldBoard);
  }

  async readProjectCode(): Promise<string> {
    return localStorage.getItem(projectCode) ?? '';
  }

  async saveProjectCode(code: string): Promise<void> {
    if (code) localStorage.setItem(projectCode, code);
    else localStorage.removeItem(projectCode);
  }

  async isOnline(): Promise<boolean> {
    return navigator.onLine;
  }

  openLink(address: string): void {
    open(address, '_blank', 'noopener');
  }

  /** A browser doesn't wait, so the page saves as soon as it is out of sight. */
  onClose(save: () => Promise<void>): Remover {
    const hidden = () => {
      if (document.visibilityState === 'hidden') void save();
    };
    document.addEventListener('visibilitychange', hidden);
    return () => document.removeEventListener('visibilitychange', hidden);
  }
}
