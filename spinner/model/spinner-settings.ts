import type { ListSettings } from '#common';
import type { MessageIdOf } from '#i18n';
import type { spinnerMessages } from '#i18n/spinner';
import {
  defaultSettingsOf,
  type EffectChoice,
  type EffectTexts,
  effectChoices,
  flag,
  keepValue,
  NO_EFFECT,
  oneOf,
  optional,
  record,
  type SettingsOf,
  setting,
  text,
} from '#webcommon';
import type { SpinnerFormatter } from './spinner-formatter.ts';

type Texts = EffectTexts<MessageIdOf<typeof spinnerMessages>>;

const celebrations = {
  none: 'editSettings.none',
  confetti: 'editSettings.celebration.confetti',
  fireworks: 'editSettings.celebration.fireworks',
} as const satisfies Texts;

const sounds = {
  none: 'editSettings.none',
  celebrate: 'editSettings.sound.celebrate',
  drums: 'editSettings.sound.drums',
  cheer: 'editSettings.sound.cheer',
} as const satisfies Texts;

export const SPIN_DURATIONS: readonly number[] = [0, 1.5, 3, 4.5, 6];

/** The settings of a list. */
export const spinnerSettings = {
  celebration: effect(celebrations, 'Celebration Selected'),
  sound: effect(sounds, 'Sound Selected'),
  /** Seconds. */
  spinDuration: setting(3, (defaultValue) => oneOf(SPIN_DURATIONS, defaultValue), 'Spin Duration'),
  /** Shows the result in the middle of the wheel instead of highlighting its slice. */
  displaySelection: setting(true, offIfWrong, 'Display Selection'),
  /** An item can be drawn again before all others have been. */
  repeatSelection: setting(true, offIfWrong, 'Repeat Selection'),
} satisfies ListSettings;

export type SpinnerSettings = SettingsOf<typeof spinnerSettings>;

export const DEFAULT_SETTINGS: SpinnerSettings = defaultSettingsOf(spinnerSettings);

export const soundFiles = Object.keys(sounds).filter((name) => name !== NO_EFFECT);

export function getCelebrationOptions(formatter: SpinnerFormatter): EffectChoice[] {
  return effectChoices(celebrations, formatter);
}

export function getSoundOptions(formatter: SpinnerFormatter): EffectChoice[] {
  return effectChoices(sounds, formatter);
}

/** An unknown file name is kept, and has no effect. */
function effect(texts: Texts, event: string) {
  const rules = { fileName: oneOf<string>(Object.keys(texts), keepValue), displayName: optional(text(keepValue)) };
  return setting<EffectChoice>({ fileName: NO_EFFECT }, (none) => record<EffectChoice>(rules, () => ({ ...none })), {
    event,
    properties: ({ fileName }) => ({ [event]: fileName }),
  });
}

/**
 * Reads a missing value as off, too, although a new list has it on. A new setting uses `flag`: with this rule it would
 * be off in every list that exists.
 */
function offIfWrong() {
  return flag(false);
}
