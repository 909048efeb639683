/**
 * Whose launcher is open. When her session ends in the middle of a lesson, the launcher stays until she has decided
 * about her ink, and what she opens from it is still hers.
 */
export class LauncherTeacher {
  readonly #signedInId: () => string | undefined;
  #userId = '';

  constructor(signedInId: () => string | undefined) {
    this.#signedInId = signedInId;
  }

  /** Empty if no teacher has signed in. */
  get userId(): string {
    this.note();
    return this.#userId;
  }

  /** Called when a window of the suite opens, or a teacher has signed in. */
  note(): void {
    this.#userId = this.#signedInId() ?? this.#userId;
  }

  /** Called when the sign-in page replaces the launcher. */
  leave(): void {
    this.#userId = '';
  }
}
