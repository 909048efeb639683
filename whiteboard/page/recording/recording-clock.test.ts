// @vitest-environment jsdom
import { expect, test } from 'vitest';
import { advanceClock } from './recording-clock.ts';

test('the time of a recording continues from slide to slide', () => {
  const moments = [
    ['one', 0],
    ['one', 60],
    // The slide comes first, and then its time.
    ['two', 60],
    ['two', 0],
    ['two', 5],
    // This one was recorded before.
    ['three', 200],
    ['three', 201],
  ] as const;
  let clock = advanceClock({ isRecording: false, slide: '', time: 0, ahead: 0, isTurning: false }, moment('one', 0));
  const shown = moments.map(([slide, time]) => {
    clock = advanceClock(clock, moment(slide, time));
    return clock.time + clock.ahead;
  });
  expect(shown).toEqual([0, 60, 60, 60, 65, 65, 66]);
  expect(advanceClock(clock, { ...moment('three', 201), isRecording: false })).toMatchObject({ time: 0, ahead: 0 });
});

function moment(slide: string, time: number) {
  return { isRecording: true, slide, time };
}
