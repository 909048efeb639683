import type { Remover } from '#common';
import type { Version } from '../boards/version.ts';

/** What stands around the page: the desktop suite, or an ordinary browser. */
export interface BoardHost {
  /** By which a teacher tells this computer from her others. */
  readonly computerName: string;
  /** Tells the teachers who use this browser apart: what is kept for one is never shown to another. */
  readOwner(): Promise<string>;
  readonly file: BoardFile;
  readProjectCode(): Promise<string>;
  saveProjectCode(code: string): Promise<void>;
  isOnline(): Promise<boolean>;
  /** Only the suite has a full screen that it can leave. */
  readonly fullScreen: FullScreen | undefined;
  openLink(address: string): void;
  /** Asks the page to save before it goes, and says whether it waits for that. */
  onClose(save: (isWaiting: boolean) => Promise<void>): Remover;
}

/** Where the host has the teacher's board, beside what the browser keeps. */
export interface BoardFile {
  /** The host gets every board. Otherwise there is at most one, of an earlier version of the page. */
  readonly isKeptUp: boolean;
  /** Which board it is, at the newest: whoever holds that has no need of the file. Nothing where nobody has noted it. */
  readVersion(): Promise<Version | undefined>;
  /** Whether just this board lies there, with all its files. */
  has(version: Version): Promise<boolean>;
  /** Nothing when there is none. Fails when it can't be read. */
  read(): Promise<Blob | undefined>;
  write(file: Blob, about: { version: Version; isWhole: boolean }): Promise<void>;
  remove(): Promise<void>;
}

/** The owner where nobody is signed in: such boards never go to the cloud. */
export const guest = 'guest';

export interface FullScreen {
  isOn(): Promise<boolean>;
  toggle(): void;
  onChange(changed: (isOn: boolean) => void): Remover;
}
