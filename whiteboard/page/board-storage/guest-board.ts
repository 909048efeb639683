import { guestBoardCookie } from '#common';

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

/** Returns the note of the page before this one, and deletes it. */
export function takeGuestBoard(): GuestBoard | undefined {
  const note = sessionStorage.getItem(key);
  noteGuestBoard(undefined);
  return note === null ? undefined : JSON.parse(note);
}
