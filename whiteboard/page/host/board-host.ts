import type { Remover } from '#common';

/** What stands around the page: the desktop suite, or an ordinary browser. */
export interface BoardHost {
  /** The kept board, or nothing when there is none. Fails when there is one that can't be read. */
  readBoard(): Promise<Uint8Array<ArrayBuffer> | undefined>;
  saveBoard(board: Uint8Array<ArrayBuffer>): Promise<void>;
  forgetBoard(): Promise<void>;
  readProjectCode(): Promise<string>;
  saveProjectCode(code: string): Promise<void>;
  isOnline(): Promise<boolean>;
  /** Only the suite has a full screen that it can leave. */
  readonly fullScreen: FullScreen | undefined;
  openLink(address: string): void;
  /** Asks the page to save before it goes, and waits for that as far as the host can. */
  onClose(save: () => Promise<void>): Remover;
}

export interface FullScreen {
  isOn(): Promise<boolean>;
  toggle(): void;
  onChange(changed: (isOn: boolean) => void): Remover;
}
