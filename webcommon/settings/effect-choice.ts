import type { Formatter } from '#i18n';

/** A sound, an animation or a phrase. Its name says what it is, in the language in which it was chosen. */
export interface EffectChoice {
  fileName: string;
  displayName?: string;
}

/** The file name of the choice that plays or shows nothing. */
export const NO_EFFECT = 'none';

/** All that a setting can be: the id of each text by its file name, and none first. */
export type EffectTexts<Id extends string> = Readonly<Record<string, Id>>;

export function effectChoices<Id extends string>(
  texts: EffectTexts<Id>,
  { formatMessage }: Pick<Formatter<Id>, 'formatMessage'>,
): [EffectChoice, ...EffectChoice[]] {
  return Object.entries(texts).map(([fileName, id]) => ({
    displayName: formatMessage({ id }),
    fileName,
  })) as [EffectChoice, ...EffectChoice[]];
}
