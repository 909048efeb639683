export type LocalizeString = (text: string) => string | undefined;

let localize: LocalizeString | undefined;
const known = new Map<string, string>();

/** Sets the function that translates the engine's texts. */
export function setLocalizeString(callback: LocalizeString | undefined): void {
  localize = callback;
  forgetTexts();
}

/** Clears the cache after a change of the language. */
export function forgetTexts(): void {
  known.clear();
}

/**
 * The host's translation of one of the engine's texts, or the text itself. It is cached, because slides are drawn
 * often.
 */
export function localized(text: string): string {
  const found = known.get(text) ?? localize?.(text) ?? text;
  known.set(text, found);
  return found;
}
