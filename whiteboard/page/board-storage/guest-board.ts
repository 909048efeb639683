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
}

/** Returns the note of the page before this one, and deletes it. */
export function takeGuestBoard(): GuestBoard | undefined {
  const note = sessionStorage.getItem(key);
  sessionStorage.removeItem(key);
  return note === null ? undefined : JSON.parse(note);
}
