import { guestBoardCookie } from '#common';
import type { ProjectContext } from '#platform/engine';
import { Journal } from './journal.ts';
import { emptyStoredBoard, readStoredBoard, storeCopy } from './stored-board.ts';

const key = 'guest-board';

/** A board that was open while nobody was signed in. */
export interface GuestBoard {
  readonly id: string;
  /** Whose boards it is among. */
  readonly owner: string;
}

/**
 * Notes the board that a guest leaves, perhaps to sign in. Only the next page in this tab finds the note: a board that
 * was closed before somebody signed in isn't hers.
 */
export function noteGuestBoard(board: GuestBoard | undefined): void {
  if (board) sessionStorage.setItem(key, JSON.stringify(board));
  else sessionStorage.removeItem(key);
  // biome-ignore lint/suspicious/noDocumentCookie: the suite's pages have no Cookie Store API
  document.cookie = `${guestBoardCookie}=1; Path=/drive; SameSite=Lax${board ? '' : '; Max-Age=0'}`;
}

/**
 * Makes the board that the owner of this journal drew as a guest, just before she signed in, one of her own. Returns its
 * id, or undefined if there is none.
 */
export async function bringGuestBoard(journal: Journal, project: ProjectContext): Promise<string | undefined> {
  const noted = takeGuestBoard();
  if (!noted || noted.owner === journal.owner) return undefined;
  const guests = new Journal(noted.owner);
  const old = await readStoredBoard(guests, noted.id);
  const { id } = await storeCopy(journal, old);
  // The next guest doesn't see it.
  await emptyStoredBoard(guests, { ...old.board, name: '' }, project);
  return id;
}

/** Returns the note of the page before this one, and deletes it. */
function takeGuestBoard(): GuestBoard | undefined {
  const note = sessionStorage.getItem(key);
  noteGuestBoard(undefined);
  return note === null ? undefined : JSON.parse(note);
}
