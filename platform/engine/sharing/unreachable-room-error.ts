/** The room of a shared board can't be reached for now. */
export class UnreachableRoomError extends Error {
  override readonly name = 'UnreachableRoomError';
}
