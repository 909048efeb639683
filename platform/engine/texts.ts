export type LocalizeString = (text: string) => string | undefined;

let localize: LocalizeString | undefined;
const known = new Map<string, string>();

/** Who is asked for the engine's texts in the language of the user. */
export function setLocalizeString(callback: LocalizeString | undefined): void {
  localize = callback;
  forgetTexts();
}

/** The language is another one now: everything is asked for again. */
export function forgetTexts(): void {
  known.clear();
}

/** The host's word for one of the engine's texts, or the text itself. Each is asked for once: slides are drawn often. */
export function localized(text: string): string {
  const found = known.get(text) ?? localize?.(text) ?? text;
  known.set(text, found);
  return found;
}
