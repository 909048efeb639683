/**
 * Whose launcher stands. When a session ends in the middle of a lesson, the launcher stays until her ink is settled, and
 * what she opens from it is still hers.
 */
export class LauncherTeacher {
  readonly #signedInId: () => string | undefined;
  #userId = '';

  constructor(signedInId: () => string | undefined) {
    this.#signedInId = signedInId;
  }

  /** Empty when it is nobody's. */
  get userId(): string {
    this.note();
    return this.#userId;
  }

  /** A window of the suite opens, or somebody has signed in. */
  note(): void {
    this.#userId = this.#signedInId() ?? this.#userId;
  }

  /** The sign-in page takes the launcher's place. */
  leave(): void {
    this.#userId = '';
  }
}
