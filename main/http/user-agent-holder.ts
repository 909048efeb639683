/** The user agent of the suite's own pages, which all requests to the cloud use. */
export class UserAgentHolder {
  static readonly #instance = new UserAgentHolder();
  /** Null until a window's page has reported it. */
  userAgent: string | null = null;

  static getInstance(): UserAgentHolder {
    return UserAgentHolder.#instance;
  }
}
