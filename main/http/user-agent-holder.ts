/** The user agent of the suite's own pages: the cloud sees one client, whoever of the suite asks. */
export class UserAgentHolder {
  static readonly #instance = new UserAgentHolder();
  /** Null until a window's page has told it. */
  userAgent: string | null = null;

  static getInstance(): UserAgentHolder {
    return UserAgentHolder.#instance;
  }
}
