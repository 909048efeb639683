import { expect, test } from 'vitest';
import { englishLabel } from './index.ts';

test.each([
  ['timerSound', 'music_box', 'Music Box'],
  ['stopwatchSound', 'beep-stopwatch', 'Tick'],
  ['timerCelebration', 'none', 'None'],
  ['endPhrase', 'e4', "Time's up, pencils down"],
] as const)('the usage statistics hear of the %s "%s" as "%s"', (setting, fileName, label) => {
  expect(englishLabel(setting, fileName)).toBe(label);
});
