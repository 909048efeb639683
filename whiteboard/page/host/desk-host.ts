import type { Deskhost } from '#bridge';
import type { Remover } from '#common';
import type { BoardHost, FullScreen } from './board-host.ts';

const documentName = 'whiteboard';

/** What the suite says when it keeps no board: any other refusal means that there is one. */
const noBoard = 'Dorideruzu file does not exist';

/** The desktop suite keeps the board of each teacher in a file of its own, and asks before it closes the window. */
export class DeskHost implements BoardHost {
  readonly fullScreen: FullScreen;
  readonly #bridge: Deskhost;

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
  }

  async readBoard(): Promise<Uint8Array<ArrayBuffer> | undefined> {
    const { success, data, message } = await this.#bridge.readWhiteboardFile();
    if (success && data) return new Uint8Array(data);
    if (message === undefined || message === noBoard) return undefined;
    throw new Error(message);
  }

  async saveBoard(board: Uint8Array): Promise<void> {
    succeeded(await this.#bridge.saveWhiteboardFile(documentName, board));
  }

  async forgetBoard(): Promise<void> {
    succeeded(await this.#bridge.deleteWhiteboardFile());
  }

  async readProjectCode(): Promise<string> {
    return (await this.#bridge.readProjectCode()).projectCode ?? '';
  }

  async saveProjectCode(code: string): Promise<void> {
    succeeded(await (code ? this.#bridge.saveProjectCode(code) : this.#bridge.deleteProjectCode()));
  }

  isOnline(): Promise<boolean> {
    return this.#bridge.getNetworkStatus();
  }

  openLink(address: string): void {
    this.#bridge.openZTExternalLink(address);
  }

  /** The suite waits as long as saving takes, once it knows that the page has heard. */
  onClose(save: () => Promise<void>): Remover {
    return this.#listen(async ({ message }) => {
      if (message !== 'zt-whiteboard-close') return;
      this.#bridge.whiteboardCloseReceived();
      await save();
      this.#bridge.allowWhiteboardWindowClose(true);
    });
  }

  #listen(hear: (event: WindowEvent) => unknown): Remover {
    // biome-ignore lint/correctness/useHookAtTopLevel: the bridge's name for it; it is no hook
    return this.#bridge.useWhiteboardCloseListener((text) => hear(JSON.parse(text)));
  }
}

interface WindowEvent {
  message: string;
  isFullscreen?: boolean;
}

function succeeded(result: { success: boolean; message?: string } | undefined): void {
  if (result?.success === false) throw new Error(result.message ?? 'The suite refused it');
}
