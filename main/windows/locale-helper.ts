import { shell } from '#platform/shell';

/** The languages that the user prefers, as the system tells them. */
export class LocaleHelper {
  static readonly #instance = new LocaleHelper();

  static getInstance(): LocaleHelper {
    return LocaleHelper.#instance;
  }

  getLocale(): string {
    const { application } = shell();
    return application.preferredLanguages()[0] ?? application.locale();
  }

  /** All of them, joined by commas; nothing when the system names none. */
  getLocales(): string | undefined {
    return shell().application.preferredLanguages().join(',') || undefined;
  }
}
