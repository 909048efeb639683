import type { MessageIdOf } from '#i18n';
import type { timerMessages } from '#i18n/timer';
import {
  type EffectChoice,
  type EffectTexts,
  effectChoices,
  NO_EFFECT,
  oneOf,
  optional,
  record,
  setting,
  type TelemetryProperties,
  text,
} from '#webcommon';
import { english } from './english.ts';
import type { TimerFormatter } from './setting-values.ts';

type Names = EffectTexts<MessageIdOf<typeof timerMessages>>;

const timerSounds = {
  none: 'settings.none',
  alarm_bell: 'settings.timer.sound.alarm',
  harp: 'settings.timer.sound.harp',
  music_box: 'settings.timer.sound.musicBox',
} as const satisfies Names;

const stopwatchSounds = {
  none: 'settings.none',
  'beep-stopwatch': 'settings.stopwatch.sound.tick',
} as const satisfies Names;

const celebrations = {
  none: 'settings.none',
  confetti: 'settings.timer.celebration.confetti',
  fireworks: 'settings.timer.celebration.fireworks',
} as const satisfies Names;

const endPhrases = {
  none: 'settings.none',
  e1: 'settings.timer.endPhrase.congratulations',
  e2: 'settings.timer.endPhrase.wellDone',
  e3: 'settings.timer.endPhrase.timesUp',
  e4: 'settings.timer.endPhrase.timesUpPencilsDown',
} as const satisfies Names;

/** The settings with a fixed list of choices, and their lists. */
const optionNames = {
  timerSound: timerSounds,
  stopwatchSound: stopwatchSounds,
  timerCelebration: celebrations,
  endPhrase: endPhrases,
} as const satisfies Record<string, Names>;

export type OptionSetting = keyof typeof optionNames;

export const soundFiles: readonly string[] = Object.keys({ ...timerSounds, ...stopwatchSounds }).filter(
  (name) => name !== NO_EFFECT,
);

export function getOptions(name: OptionSetting, formatter: TimerFormatter): [EffectChoice, ...EffectChoice[]] {
  return effectChoices<MessageIdOf<typeof timerMessages>>(optionNames[name], formatter);
}

/** Finds a stored choice and names it in the language of the page. Returns undefined if it isn't in the list. */
export function findOption(
  name: OptionSetting,
  stored: EffectChoice | undefined,
  formatter: TimerFormatter,
): EffectChoice | undefined {
  return getOptions(name, formatter).find(({ fileName }) => fileName === stored?.fileName);
}

/** A setting with a fixed list of choices. The usage statistics get its English name. */
export function effect(name: OptionSetting, formatter: TimerFormatter, event: string, also: TelemetryProperties = {}) {
  const files = Object.keys(optionNames[name]);
  const rule = ({ fileName, displayName }: EffectChoice) =>
    record<EffectChoice>(
      { fileName: oneOf(files, fileName), displayName: optional(text(displayName!)) },
      { fileName, displayName },
    );
  return setting(getOptions(name, formatter)[0], rule, {
    event,
    properties: (choice) => ({ [event]: findOption(name, choice, english)?.displayName ?? choice.fileName, ...also }),
  });
}
