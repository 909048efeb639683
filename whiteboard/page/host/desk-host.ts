import type { Deskhost } from '#bridge';
import { isRecord, type Remover } from '#common';
import { isSameVersion, type Version } from '../boards/version.ts';
import type { BoardFile, BoardHost, FullScreen } from './board-host.ts';
import { nameComputer } from './computer-name.ts';

const documentName = 'whiteboard';

/** What the suite says when it keeps no board: any other refusal means that there is one. */
const noBoard = 'Dorideruzu file does not exist';

/**
 * What the suite keeps for the page beside the board, as the text of the teacher's project code: it is apart for each of them
 * and there at once, while the board may take long. Once it was the code alone.
 */
interface Notes {
  readonly code: string;
  /** All teachers share the page's storage, and the suite doesn't say who is there: her part of it has this name. */
  readonly owner: string;
  /** Of the board in the file, or of one on its way there. */
  readonly version?: Version;
  /** Some of it isn't there yet. */
  readonly isOnItsWay?: boolean;
}

/** The desktop suite keeps the board of each teacher in a file of its own, and asks before it closes the window. */
export class DeskHost implements BoardHost {
  readonly computerName = nameComputer('Tessaro');
  readonly fullScreen: FullScreen;
  readonly file: BoardFile;
  readonly #bridge: Deskhost;
  #notes: Promise<Notes> | undefined;

  constructor(bridge: Deskhost) {
    this.#bridge = bridge;
    this.fullScreen = {
      isOn: () => bridge.getFullscreenStatus(),
      toggle: () => bridge.toggleFullscreen(),
      onChange: (changed) =>
        this.#listen(({ message, isFullscreen }) => {
          if (message === 'zt-fullscreen-status-changed') changed(isFullscreen === true);
        }),
    };
    this.file = {
      isKeptUp: true,
      readVersion: async () => (await this.#readNotes()).version,
      has: async (wanted) => {
        const { version, isOnItsWay } = await this.#readNotes();
        return !isOnItsWay && isSameVersion(version, wanted);
      },
      read: async () => {
        const { success, data, message } = await bridge.readWhiteboardFile();
        if (success && data) return new Blob([data as Uint8Array<ArrayBuffer>]);
        if (message === undefined || message === noBoard) return undefined;
        throw new Error(message);
      },
      write: async (file, { version, isWhole }) => {
        const bytes = new Uint8Array(await file.arrayBuffer());
        // First: another browser would take an older board for this one, and what is too new is only read once more.
        await this.#note({ version, isOnItsWay: true });
        succeeded(await bridge.saveWhiteboardFile(documentName, bytes));
        await this.#note({ isOnItsWay: !isWhole });
      },
      remove: async () => succeeded(await bridge.deleteWhiteboardFile()),
    };
  }

  async readOwner(): Promise<string> {
    return (await this.#readNotes()).owner;
  }

  async readProjectCode(): Promise<string> {
    return (await this.#readNotes()).code;
  }

  saveProjectCode(code: string): Promise<void> {
    return this.#note({ code });
  }

  isOnline(): Promise<boolean> {
    return this.#bridge.getNetworkStatus();
  }

  openLink(address: string): void {
    this.#bridge.openZTExternalLink(address);
  }

  /** The suite waits as long as saving takes, once it knows that the page has heard. */
  onClose(save: (isWaiting: boolean) => Promise<void>): Remover {
    return this.#listen(async ({ message }) => {
      if (message !== 'zt-whiteboard-close') return;
      this.#bridge.whiteboardCloseReceived();
      await save(true);
      this.#bridge.allowWhiteboardWindowClose(true);
    });
  }

  #readNotes(): Promise<Notes> {
    this.#notes ??= this.#bridge.readProjectCode().then(async ({ projectCode = '' }) => {
      const notes = parseNotes(projectCode);
      if (notes) return notes;
      const first = { code: projectCode, owner: crypto.randomUUID() };
      // The suite has the board in its file too: without this note that is read again.
      await this.#writeNotes(first).catch((error) => console.error('The suite keeps no notes:', error));
      return first;
    });
    return this.#notes;
  }

  async #note(values: Partial<Notes>): Promise<void> {
    this.#notes = this.#readNotes().then((notes) => ({ ...notes, ...values }));
    await this.#writeNotes(await this.#notes);
  }

  async #writeNotes(notes: Notes): Promise<void> {
    succeeded(await this.#bridge.saveProjectCode(JSON.stringify(notes)));
  }

  #listen(hear: (event: WindowEvent) => unknown): Remover {
    // biome-ignore lint/correctness/useHookAtTopLevel: the bridge's name for it; it is no hook
    return this.#bridge.useWhiteboardCloseListener((text) => hear(JSON.parse(text)));
  }
}

/** Nothing for a code that an earlier version of the page has kept. */
function parseNotes(text: string): Notes | undefined {
  if (!text.startsWith('{')) return undefined;
  try {
    const notes: unknown = JSON.parse(text);
    return isRecord(notes) && typeof notes.owner === 'string' ? (notes as unknown as Notes) : undefined;
  } catch {
    return undefined;
  }
}

interface WindowEvent {
  message: string;
  isFullscreen?: boolean;
}

function succeeded(result: { success: boolean; message?: string } | undefined): void {
  if (result?.success === false) throw new Error(result.message ?? 'The suite refused it');
}
