/** The room of a shared board can't be reached for now. */
export class UnreachableRoomError extends Error {
  override readonly name = 'UnreachableRoomError';
  /** Whether only the owner is missing, whose page has the board. */
  readonly isOwnerAwaited: boolean;

  constructor(isOwnerAwaited: boolean) {
    super('The room can’t be reached');
    this.isOwnerAwaited = isOwnerAwaited;
  }
}
