import type { MessageIdOf } from '#i18n';
import type { timerMessages } from '#i18n/timer';
import { english } from './english.ts';
import type { FileOption, TimerFormatter } from './timer-settings.ts';

/** The file name of the choice that plays or shows nothing. */
export const NONE = 'none';

type Names = Readonly<Record<string, MessageIdOf<typeof timerMessages>>>;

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

/** The settings that are a choice from a fixed list, each with its list. */
export const optionNames = {
  timerSound: timerSounds,
  stopwatchSound: stopwatchSounds,
  timerCelebration: celebrations,
  endPhrase: endPhrases,
} as const satisfies Record<string, Names>;

export type OptionSetting = keyof typeof optionNames;

export const soundFiles: readonly string[] = Object.keys({ ...timerSounds, ...stopwatchSounds }).filter(
  (name) => name !== NONE,
);

export function getOptions(setting: OptionSetting, { formatMessage }: TimerFormatter): [FileOption, ...FileOption[]] {
  return Object.entries<MessageIdOf<typeof timerMessages>>(optionNames[setting]).map(([fileName, id]) => ({
    displayName: formatMessage({ id }),
    fileName,
  })) as [FileOption, ...FileOption[]];
}

/** A stored choice in the language of the page; nothing for one that the list doesn't have. */
export function findOption(
  setting: OptionSetting,
  stored: FileOption | undefined,
  formatter: TimerFormatter,
): FileOption | undefined {
  return getOptions(setting, formatter).find(({ fileName }) => fileName === stored?.fileName);
}

/** What the usage statistics call a choice, whatever the language of the page. */
export function englishLabel(setting: OptionSetting, fileName: string): string {
  return findOption(setting, { fileName }, english)?.displayName ?? fileName;
}
