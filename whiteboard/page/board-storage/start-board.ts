import { isRecord } from '#common';
import type { BoardHost } from '../host/index.ts';
import type { Opening } from './current-board.ts';
import { readKeptFile } from './first-boards.ts';
import type { Journal, OwnBoard } from './journal.ts';
import { boardFrom } from './new-boards.ts';
import { tabVisit } from './tab-visit.ts';
import { includesVersion } from './version.ts';

/** The note in the journal with the id of the board that was open last. */
export const lastOpen = 'last-open';

interface StartBoardOptions {
  readonly file: BoardHost['file'];
  readonly journal: Journal;
  readonly readOwnBoards: () => Promise<OwnBoard[]>;
  readonly openOwn: (id: string) => Promise<void>;
  readonly show: (opening: Opening) => Promise<void>;
  /** Saves the board on the screen. Returns the problem, if there was one. */
  readonly save: () => Promise<unknown>;
  /** Called if the host's file can't be read. It must not be overwritten then. */
  readonly guardFile: () => void;
  /** Called with the error if there is a board that can't be read. */
  readonly failed: (error: unknown) => void;
}

/**
 * Opens a board when the page starts: the one that this tab was visiting, that of the host's file, or the one that was
 * open last. Returns whether there was one.
 */
export async function openStartBoard(options: StartBoardOptions): Promise<boolean> {
  const isVisiting = await tryToOpen(options, async () => tabVisit.id);
  return isVisiting || (await openHostFile(options)) || tryToOpen(options, () => options.journal.note(lastOpen));
}

/**
 * Opens the host's file if this browser doesn't know its board, which may come from an earlier version of the page or
 * another browser.
 */
async function openHostFile(options: StartBoardOptions): Promise<boolean> {
  const { file, readOwnBoards, show, save, guardFile, failed } = options;
  try {
    const version = await file.readVersion();
    const isKnown = version && (await readOwnBoards()).some((board) => includesVersion(board.version, version));
    const content = isKnown ? undefined : await file.read();
    if (!content) return false;
    const saved = await readKeptFile(content);
    await show({ board: boardFrom(isRecord(saved.note) ? saved.note : {}), saved, upTo: 0 });
    if (!file.isKeptUp && (await save()) === undefined) await file.remove();
    return true;
  } catch (error) {
    guardFile();
    failed(error);
    return false;
  }
}

async function tryToOpen(
  { journal, openOwn, failed }: StartBoardOptions,
  readId: () => Promise<string | undefined>,
): Promise<boolean> {
  try {
    const id = await readId();
    const isThere = id !== undefined && (await journal.board(id)) !== undefined;
    if (isThere) await openOwn(id);
    return isThere;
  } catch (error) {
    failed(error);
    return false;
  }
}
