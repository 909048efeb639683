import type { EffectChoice, SpinnerSettings } from './spinner-config.ts';
import type { SpinnerFormatter } from './themes.ts';

export const NO_EFFECT = 'none';

const celebrations = {
  none: 'editSettings.none',
  confetti: 'editSettings.celebration.confetti',
  fireworks: 'editSettings.celebration.fireworks',
} as const;

const sounds = {
  none: 'editSettings.none',
  celebrate: 'editSettings.sound.celebrate',
  drums: 'editSettings.sound.drums',
  cheer: 'editSettings.sound.cheer',
} as const;

export const celebrationNames: readonly string[] = Object.keys(celebrations);
export const soundNames: readonly string[] = Object.keys(sounds);

export function getCelebrationOptions(formatter: SpinnerFormatter): EffectChoice[] {
  return optionsOf(celebrations, formatter);
}

export function getSoundOptions(formatter: SpinnerFormatter): EffectChoice[] {
  return optionsOf(sounds, formatter);
}

function optionsOf<Id extends Parameters<SpinnerFormatter['formatMessage']>[0]['id']>(
  names: Readonly<Record<string, Id>>,
  { formatMessage }: SpinnerFormatter,
): EffectChoice[] {
  return Object.entries(names).map(([fileName, id]) => ({ displayName: formatMessage({ id }), fileName }));
}

export const DEFAULT_SETTINGS: SpinnerSettings = {
  celebration: { fileName: NO_EFFECT },
  sound: { fileName: NO_EFFECT },
  spinDuration: 3,
  displaySelection: true,
  repeatSelection: true,
};
