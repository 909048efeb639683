import { useRef } from 'react';
import type { EffectChoice } from '#webcommon';
import { useTimerApp } from '../timer-context.ts';

/** Plays a sound once. Stops the previous one. */
export function useSoundPreview(): (sound: EffectChoice) => void {
  const { host } = useTimerApp();
  const playing = useRef<string>(undefined);
  return ({ fileName }) => {
    if (playing.current) host.sounds.pause(playing.current);
    playing.current = fileName;
    host.sounds.play(fileName, { pausedByInputExcept: ['Enter', ' '] });
  };
}
