import { shell } from '#platform/shell';

/** The user's preferred languages, as the system reports them. */
export class LocaleHelper {
  static readonly #instance = new LocaleHelper();

  static getInstance(): LocaleHelper {
    return LocaleHelper.#instance;
  }

  getLocale(): string {
    const { application } = shell();
    return application.preferredLanguages()[0] ?? application.locale();
  }

  /** All languages, separated by commas; undefined if the system names none. */
  getLocales(): string | undefined {
    return shell().application.preferredLanguages().join(',') || undefined;
  }
}
