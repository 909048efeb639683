import type { Formatter } from '#i18n';

/** The choice of a sound, animation or phrase. `displayName` is in the language at the time of the choice. */
export interface EffectChoice {
  fileName: string;
  displayName?: string;
}

/** File name of the choice "none". */
export const NO_EFFECT = 'none';

/** Message ids of all choices by file name. "none" comes first. */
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
