import { Blob } from 'node:buffer';
import { ClipboardItem, clipboard, dialog, safeStorage } from 'electron';
import type { Clipboard, Dialogs, Encryption, SaveDialogOptions, ShellWindow } from '#platform/shell';
import type { SystemWindow } from '../window.ts';

export class SystemDialogs implements Dialogs {
  async save({ title, defaultPath, filters = [] }: SaveDialogOptions, window?: ShellWindow) {
    const kinds = filters.map(({ name, extensions }) => ({ name, extensions: [...extensions] }));
    const options = { title, defaultPath, filters: kinds };
    const owner = (window as SystemWindow | undefined)?.native;
    const { canceled, filePath } = await (owner
      ? dialog.showSaveDialog(owner, options)
      : dialog.showSaveDialog(options));
    return canceled || !filePath ? undefined : filePath;
  }
}

export class SystemClipboard implements Clipboard {
  async writeImage(png: Uint8Array<ArrayBuffer>): Promise<void> {
    const picture = new Blob([png], { type: 'image/png' }) as unknown as globalThis.Blob;
    await clipboard.write([new ClipboardItem({ 'image/png': picture })]);
  }
}

/** Encrypts with a key that the system stores for this user. */
export class SystemEncryption implements Encryption {
  isAvailable(): boolean {
    return safeStorage.isEncryptionAvailable();
  }

  encrypt(text: string): Uint8Array {
    return safeStorage.encryptString(text);
  }

  decrypt(bytes: Uint8Array): string {
    return safeStorage.decryptString(Buffer.from(bytes));
  }
}
